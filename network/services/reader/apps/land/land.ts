// The land map's back end: the survey of the chain, what is founded and for sale there, and who is where.
import { type Call, Refused } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { carried } from '../../../ordinals/carried.ts'
import { placeNow } from '../../../ordinals/origins.ts'
import { outpointOf } from '../../../ordinals/rows.ts'
import { deedsOf } from '../../land.ts'
import type { AppService } from '../apps.ts'
import { aroundOf } from './around.ts'
import { districtOf } from './survey.ts'

interface Person {
  addr: string
  name?: string
  handle?: string
  number?: number
}

/**
 * What the routes below answer from, besides the chain. They read it and never change it.
 */
interface LandDesk {
  /** How many districts there are, to measure with a land that is larger than the chain; 0 for the chain's own. */
  districts: number
  /** Who plays the maze, where, and where they fell; times in seconds. */
  readonly runners: (Person & {
    district: number
    online?: boolean
    best?: number
    furthest?: number
    kills?: number
  })[]
  readonly skulls: (Person & {
    district: number
    t: number
    message?: string
    dx?: number
    dz?: number
    furthest?: number
    kills?: number
    shots?: number
    seconds?: number
  })[]
  /** The district that is kept for holders of a Glimwick. */
  vykDistrict: number | null
  /** Plots that everybody may still found today. */
  leftToday: number | null
  /** What a plot costs in dollars, and since when. */
  readonly tiers: { name: string; usd: number; from: number }[]
}

/**
 * How many of the newest blocks the survey leaves out. With the tip at 1,210 the count is 1,210 +
 * 1 - 3 = 1,208, so heights 0 to 1,207 are surveyed.
 */
const UNREAD_BLOCKS = 3
/**
 * Upper bounds for one request. For founded districts the bound is on the span of heights that is
 * searched, not on the rows found.
 */
const MOST = { lite: 20_000, full: 1_000, founded: 5_000, free: 5_000 }

/**
 * Reads a whole number from the query, held between 0 and the given most: "12.9" gives 12, "-5"
 * gives 0. A missing or unreadable value also gives 0, so a survey page without a count is empty.
 */
const wholeIn = ({ query }: Call, name: string, most: number): number =>
  Math.max(0, Math.min(most, Math.floor(Number(query.get(name)) || 0)))

/**
 * "1007.3" becomes [1007, 3]; without an index, "1007" becomes [1007, 0].
 */
export const split = (parcel: string): [height: number, index: number] => {
  const [height, index] = parcel.split('.').map(Number)
  return [height ?? 0, index ?? 0]
}

/** Founded parcels by district, of everybody or of one address. */
export function foundedBy(deeds: ReturnType<typeof deedsOf>, address: string | null): Map<number, number> {
  const counts = new Map<number, number>()
  for (const [parcel, { founder }] of deeds) {
    const [height] = split(parcel)
    // A null address counts every deed. Districts without a match get no entry at all, which is
    // why readers of the map fall back to 0.
    if (address === null || founder === address) counts.set(height, (counts.get(height) ?? 0) + 1)
  }
  return counts
}

/** Plots whose card is under a sale lock. */
const forSale = (world: World) =>
  [...deedsOf(world)].flatMap(([parcel, { card }]) => {
    // The card may have moved since the plot was founded, so price and owner are read from where
    // it is now. A deed without a card, or whose card carries no price, is not for sale.
    const place = card && placeNow(card)
    const { price = null, owner = null } = place ? carried(place) : {}
    if (!place || price === null) return []
    const [height, idx] = split(parcel)
    // In seconds: the block's time once mined, and until then the moment the transaction was taken
    // in, which is kept in milliseconds.
    const since = place.tx.block?.time ?? Math.floor(place.tx.takenAt / 1000)
    return [{ parcel, height, idx, seller: owner, outpoint: outpointOf(place), price, since }]
  })

export const land: AppService<LandDesk> = {
  desk: () => ({
    districts: 0,
    runners: [],
    skulls: [],
    vykDistrict: null,
    leftToday: null,
    tiers: [
      { name: 'early', usd: 0, from: Date.UTC(2026, 0, 2) / 1_000 },
      { name: 'cent', usd: 0.01, from: Date.UTC(2026, 2, 5) / 1_000 },
      { name: 'nickel', usd: 0.05, from: Date.UTC(2026, 10, 1) / 1_000 },
    ],
  }),

  routes: (world, desk) => {
    const { main } = world
    // A function and not a value, because the tip and the desk's number can change between calls.
    // It is at least 1, even on a very short chain.
    const surveyed = () => desk.districts || Math.max(1, main.tip.height + 1 - UNREAD_BLOCKS)

    const page = (call: Call, most: number, isShort: boolean) => {
      const from = wholeIn(call, 'from', Number.MAX_SAFE_INTEGER)
      // Cut off at the end of the survey: with 1,208 surveyed, from 1,000 and a count of 500 give
      // 208 districts. A start past the end gives an empty page, not an error.
      const length = Math.max(0, Math.min(wholeIn(call, 'count', most), surveyed() - from))
      return Array.from({ length }, (_, at) => districtOf(main, from + at, isShort))
    }
    const heightIn = (call: Call): number => {
      const height = Number(call.part('height'))
      // Goes up to the tip, so the newest blocks, which the survey pages leave out, can still be
      // asked for singly. On a land larger than the chain, the desk's number sets the end.
      if (!Number.isInteger(height) || height < 0 || height > Math.max(main.tip.height, desk.districts - 1))
        throw new Refused(404, { error: 'No such block' })
      return height
    }

    return {
      'GET /api/velmora/survey': (call) => {
        const isShort = call.query.has('lite')
        return { surveyedUpTo: surveyed(), districts: page(call, isShort ? MOST.lite : MOST.full, isShort) }
      },
      'GET /api/velmora/map': (call) => ({ districts: page(call, MOST.full, false) }),
      'GET /api/velmora/district/:height': (call) => districtOf(main, heightIn(call)),
      'GET /api/velmora/parcels/:height': (call) => {
        const height = heightIn(call)
        const deeds = deedsOf(world)
        const txs = main.block(height)?.txs ?? []
        // Here a missing limit, or 0, means 200. The district's own number of parcels still bounds
        // the rows.
        const length = Math.min(districtOf(main, height).parcels, wholeIn(call, 'limit', 200) || 200)
        // Plot and transaction are paired by their index in the block. When the block has fewer
        // transactions than the district has parcels, the txid is undefined and drops out of the
        // JSON.
        const rows = Array.from({ length }, (_, index) => {
          const founder = deeds.get(`${height}.${index}`)?.founder ?? null
          return {
            parcel: `${height}.${index}`,
            structure: index === 0 ? 'seat' : 'plot',
            founder,
            txid: txs[index]?.txid,
          }
        })
        return { parcels: rows }
      },
      'GET /api/velmora/founded-map': (call) => {
        const from = wholeIn(call, 'from', Number.MAX_SAFE_INTEGER)
        const end = from + wholeIn(call, 'count', MOST.founded)
        const deeds = deedsOf(world)
        const mine = foundedBy(deeds, call.query.get('addr') ?? '')
        // The end is exclusive. Districts where nothing is founded do not appear.
        const rows = [...foundedBy(deeds, null)].filter(([height]) => height >= from && height < end)
        return { districts: rows.map(([height, founded]) => [height, founded, mine.get(height) ?? 0]) }
      },
      'GET /api/velmora/free': (call) => {
        const deeds = deedsOf(world)
        const limit = wholeIn(call, 'limit', MOST.free)
        const parcels: string[] = []
        // Walks upwards from the start and stops once the limit is reached. The limit is tested
        // again for each plot, since it can be reached in the middle of a district.
        for (let height = wholeIn(call, 'from', surveyed()); height < surveyed() && parcels.length < limit; height++)
          for (let index = 0; index < districtOf(main, height, true).parcels; index++)
            if (parcels.length < limit && !deeds.has(`${height}.${index}`)) parcels.push(`${height}.${index}`)
        return { parcels }
      },
      'GET /api/velmora/around/:height': (call) =>
        aroundOf(world, heightIn(call), call.query.get('for'), {
          surveyed: surveyed(),
          vykDistrict: desk.vykDistrict,
        }),
      'GET /api/velmora/deed/:parcel': (call) => {
        const parcel = call.part('parcel')
        const card = deedsOf(world).get(parcel)?.card
        // The first is the outpoint where the card was made, the second where it is now; they are
        // the same until it moves. Both are empty when there is no card.
        return { card: card ? outpointOf(card) : '', outpoint: card ? outpointOf(placeNow(card)) : '' }
      },
      'GET /api/velmora/price': () => ({ tier: desk.tiers.at(-1), tiers: desk.tiers }),
      'GET /api/velmora/forsale': () => ({ deeds: forSale(world) }),
      'GET /api/maze/board': () => {
        // Sorted as a copy, so the desk keeps its own order. The online list inherits this order,
        // while the best list drops runners without a best and is sorted anew.
        const current = desk.runners.toSorted((a, b) => (b.furthest ?? 0) - (a.furthest ?? 0))
        return {
          current,
          online: current.filter(({ online }) => online),
          best: current.filter(({ best }) => best).sort((a, b) => (b.best ?? 0) - (a.best ?? 0)),
        }
      },
      'GET /api/maze/skulls': () => ({ skulls: desk.skulls }),
    }
  },
}
