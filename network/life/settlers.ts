// People for an empty land: they found plots around Genesis, sell a few, proclaim nations, play the maze and ski.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { cellDistrict } from '#games/land/cells.ts'
import { inscribe } from '../assets.ts'
import { neighbourKey, sellPiece, writeRecord, writeTogether } from '../neighbours.ts'
import { foundCity } from '../services/reader/apps/city/sample-cities.ts'
import { districtOf } from '../services/reader/apps/land/survey.ts'
import { deedPicture } from '../services/reader/land.ts'
import type { World } from '../world.ts'

interface Settler {
  readonly name: string
  readonly number: number
  /** The cell at the centre of their land, and how many cells the land reaches from there. */
  readonly home: readonly [x: number, y: number, reach: number]
  readonly nation?: object
  readonly mode?: 'geo'
  /** The clan that they lead. */
  readonly clan?: object
  /** What their capital is called. */
  readonly city?: string
  /** Another city of theirs, on a plot that the city builder sends everybody to. */
  readonly sight?: { readonly parcel: string; readonly name: string }
  /** What they ask for some of their Seats, in satoshis. */
  readonly prices: readonly number[]
}

const SETTLERS: readonly Settler[] = [
  {
    name: 'Fernweh',
    number: 203,
    home: [-2, 1, 3],
    nation: {
      name: 'Saltmarsh',
      color: '#7f9cf5',
      flag: { field: 'hoist', colors: ['#4fa3e0', '#ffffff', '#14213d'], emblem: 'star' },
    },
    city: 'Saltmarsh Quay',
    sight: { parcel: '0.0', name: 'First Light' },
    prices: [45_000, 250_000],
  },
  {
    name: 'Okta',
    number: 1204,
    home: [5, -3, 2],
    nation: {
      name: 'Republic of Lanterns',
      color: '#e8702a',
      flag: { field: 'cross', colors: ['#c8102e', '#f2c230'], emblem: 'sun' },
    },
    mode: 'geo',
    clan: { name: 'The Lamplighters', tag: 'GLOW', color: '#f4a261', open: true, motto: 'Up before the sun' },
    city: 'Lantern Cross',
    sight: { parcel: '170.1', name: 'Old Ledger' },
    prices: [9_000, 1_200_000, 150_000_000],
  },
  { name: 'Lio', number: 1377, home: [3, 6, 1], prices: [] },
]

/** People without land. You meet them on the boards, in the Maze and on the slopes. */
const WALKERS = ['Pim', 'Tove', 'Rasmus', 'Anouk', 'Bela', 'Yara', 'Milo', 'Signe', 'Davi', 'Noor']

/** Who joins a settler's clan. */
const CLANSPEOPLE = ['Sanna', 'Kofi', 'Oda', 'Emil']

const LAST_WORDS = ['That was no door.', 'Tell my boots I was right.', 'One more room, I said.', 'It looked friendly.']

/** Long enough for an army. */
const CITY_YEARS = 12
/** Long enough for streets full of houses. */
const SIGHT_YEARS = 25

const keyOf = ({ name }: Settler): Uint8Array => sha256(utf8(`settler ${name}`))

/** The districts around a settler's home. The nearer one is, the larger the `share` of its plots that they take. */
function landOf({ home: [x, y, reach] }: Settler): { height: number; share: number }[] {
  const side = 2 * reach + 1
  return Array.from({ length: side * side }, (_, at) => {
    const dx = (at % side) - reach
    const dy = Math.floor(at / side) - reach
    return { height: cellDistrict(x + dx, y + dy), share: 1 - Math.hypot(dx, dy) / (1.6 * reach + 1) }
  }).filter(({ share }) => share > 0)
}

/** Makes the card of a founded parcel and puts it up for sale. */
async function sell(world: World, key: Uint8Array, parcel: string, price: number): Promise<void> {
  const owner = addressOf(publicKeyOf(key))
  const labels = { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel, collection: 'Grand Velmora' }
  const card = inscribe(world.main, owner, { contentType: 'image/svg+xml', body: deedPicture(parcel), map: labels })
  await sellPiece(world, key, card, price)
}

export async function settle(world: World): Promise<void> {
  const { main, apps, numbers, reader } = world
  // A plot costs what the notice on the map says.
  reader.prices.set('morvik-deed', Math.round((SATS_PER_BSV * (apps.land.tiers.at(-1)?.usd ?? 0)) / world.price.usd))
  const people = SETTLERS.map((settler) => ({ ...settler, key: keyOf(settler) }))
  for (const { key, name, number, nation, mode = 'peace', clan, city, sight, prices, ...settler } of people) {
    const address = addressOf(publicKeyOf(key))
    reader.free.add(address)
    numbers.set(address, [number])
    await writeRecord(world, key, { p: 'morvik-profile', name })
    const land = landOf({ name, number, prices, ...settler }).filter(({ height }) => height <= main.tip.height)
    const parcels = land.flatMap(({ height, share }) => {
      const taken = Math.ceil(districtOf(main, height).parcels * Math.min(1, share + 0.25))
      return Array.from({ length: taken }, (_, index) => `${height}.${index}`)
    })
    await writeRecord(world, key, { p: 'morvik-deed', parcels })
    const seats = parcels.filter((parcel) => parcel.endsWith('.0'))
    for (const [at, price] of prices.entries()) await sell(world, key, seats[3 * at + 1] ?? '', price)
    const capital = seats[Math.floor(seats.length / 2)]
    const payload = { ...nation, capital, mode }
    if (nation) await writeRecord(world, key, { p: 'morvik-assert', type: 'vivevizu-nation', payload })
    const founding = { op: 'found', ...clan }
    if (clan) {
      const told = { p: 'morvik-assert', type: 'clan' }
      const id = await writeRecord(world, key, { ...told, payload: founding })
      const join = { ...told, payload: { op: 'join', clan: id } }
      await writeTogether(
        world,
        CLANSPEOPLE.map((one) => [neighbourKey(one), join]),
      )
    }
    if (capital && city) await foundCity(world, key, capital, city, CITY_YEARS)
    if (sight && parcels.includes(sight.parcel)) await foundCity(world, key, sight.parcel, sight.name, SIGHT_YEARS)
  }
  main.mine()

  const who = people.map(({ key, name, number }) => ({ addr: addressOf(publicKeyOf(key)), name, number }))
  const [fernweh, okta, lio] = who
  if (!fernweh || !okta || !lio) return
  const walkers = WALKERS.map((name, at) => ({ addr: `1Walker${at}`, name, number: 2_001 + 37 * at }))
  apps.land.runners.push(
    { ...fernweh, district: 96, online: true, best: 412, furthest: 412, kills: 31 },
    { ...okta, district: cellDistrict(3, 2), online: true, best: 260, furthest: 208, kills: 4 },
    { ...lio, district: cellDistrict(0, -2), best: 140, furthest: 96, kills: 2 },
    ...walkers.map((walker, at) => ({
      ...walker,
      district: cellDistrict(at - 4, 2 - (at % 3)),
      online: at === 0,
      best: 196 - 14 * at,
      furthest: 170 - 16 * at,
      kills: (5 * at) % 12,
    })),
  )
  /** A run that ended in this district. */
  const fellIn = (district: number) => ({
    district,
    furthest: district,
    kills: Math.ceil(district / 4),
    shots: 2 * district,
    seconds: 45 * district,
  })
  apps.land.skulls.push(
    { ...okta, ...fellIn(31), t: unixNow() - 100, message: 'I only wanted the red key.' },
    ...walkers.slice(0, LAST_WORDS.length).map((walker, at) => ({
      ...walker,
      ...fellIn(3 + 9 * at),
      t: unixNow() - (7 + 13 * at) * 3_600,
      message: LAST_WORDS[at],
    })),
  )
  apps.ski.skiers.push(
    { ...lio, best: 140, online: true },
    ...walkers.map((walker, at) => ({ ...walker, best: 12 + 37 * at })),
  )
}
