// Land: a district for every block, founded parcel by parcel with signed records, and the pictures of its deeds.
import { now } from '#common/clock.ts'
import type { Output } from '../../ledger/records.ts'
import { type Faults, Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { carried } from '../ordinals/carried.ts'
import { originOf, placeNow } from '../ordinals/origins.ts'
import { outpointOf } from '../ordinals/rows.ts'
import { HOUSE_ADDRESS } from './house.ts'
import { housePayees } from './names/names.ts'
import { allRecords, genuineRecords } from './records/index.ts'
import { isFree } from './records/writing.ts'

const CARDS_MAX = 100

interface Deed {
  /** Who founded it, or bought its card since. */
  founder: string
  /** The output in which its card was inscribed. */
  card: Output | null
  txid: string
}

/**
 * A list in `parcels` wins over a single `parcel`. All become strings, since the deeds and cards
 * are looked up by string.
 */
const parcelsIn = ({ parcel, parcels }: Readonly<Record<string, unknown>>): string[] =>
  (Array.isArray(parcels) ? parcels : [parcel]).map(String)

/**
 * Who founded which parcel: the first record that paid the price. Records younger than `lag` milliseconds are not read
 * yet.
 */
export function deedsOf(world: World, { lag = 0 }: Faults = {}): Map<string, Deed> {
  const { main } = world
  const price = world.reader.prices.get('morvik-deed') ?? 0
  const cards = cardsOf(world)
  const deeds = new Map<string, Deed>()
  // The first founder keeps a parcel, so this rests on the records coming oldest first.
  for (const { record, author, txid } of genuineRecords(main, 'morvik-deed')) {
    if (record.cards === 0 || isUnread(world, txid, lag)) continue
    const parcels = parcelsIn(record)
    // The price is for each parcel, and a record that pays too little founds none of its parcels:
    // at 1000 sats, three parcels need 3000, and 2999 are not enough. Authors who are free need
    // not pay.
    if (!isFree(world, author) && paidIn(world, txid) < price * parcels.length) continue
    for (const parcel of parcels) {
      // Only this parcel is passed over; the others in the same record can still be founded.
      if (deeds.has(parcel)) continue
      // A record that names an inscription gets exactly that card or none. It does not fall back
      // on the first card of the parcel.
      const card = cards.get(record.inscription ? `${parcel} ${record.inscription}` : parcel) ?? null
      // A sold card takes the land with it: its last buyer stands here instead of the author, who
      // founded it.
      deeds.set(parcel, { founder: (card && buyerOf(card)) ?? author, card, txid })
    }
  }
  return deeds
}

/**
 * With a lag of 5000, a transaction taken 3 seconds ago is still unread. A lag of 0 turns the test
 * off, and a transaction that the ledger does not know counts as old.
 */
const isUnread = ({ main }: World, txid: string, lag: number): boolean =>
  lag > 0 && (main.tx(txid)?.takenAt ?? 0) > now() - lag

/** Satoshis that a transaction pays to the network. */
export function paidIn(world: World, txid: string): number {
  const { main } = world
  const { one, two } = housePayees(world).network
  // A seat without an address adds no lock. Scripts are compared as strings, because two arrays
  // with the same bytes are not equal by themselves.
  const locks = [HOUSE_ADDRESS, one, two].flatMap((address) => (address ? String(main.lockOf(address)) : []))
  const outputs = main.tx(txid)?.outputs ?? []
  return outputs.reduce((sum, { script, satoshis }) => (locks.includes(String(script)) ? sum + satoshis : sum), 0)
}

/** The cards, where they were inscribed. The key "parcel" finds the first one, "parcel txid" a certain one. */
function cardsOf({ main }: World): ReadonlyMap<string, Output> {
  const cards = new Map<string, Output>()
  for (const { tag, record, txid, vout } of allRecords(main)) {
    const card = tag === 'map:morvik-deed' ? main.tx(txid)?.outputs[vout] : null
    if (!card || typeof record?.parcel !== 'string') continue
    // A key that is already there is kept, so the plain parcel goes on pointing to the first card
    // when another is inscribed for it.
    for (const key of [record.parcel, `${record.parcel} ${txid}`]) if (!cards.has(key)) cards.set(key, card)
  }
  return cards
}

/** Who bought the card last; null if nobody has. */
function buyerOf(card: Output): string | null {
  let buyer: string | null = null
  // Follows the card from output to output until it lies unspent. A step from an output with a
  // price to one without is taken as a sale, and later sales replace earlier ones.
  for (let at = card; at.spentBy; ) {
    const next = at.spentBy.tx.outputs.find((output) => originOf(output) === card)
    // If no output carries the card on, the walk ends and the last buyer found so far stands.
    if (!next) break
    if (carried(at).price !== null && carried(next).price === null) buyer = carried(next).owner
    at = next
  }
  return buyer
}

/**
 * Puts the parcel into the markup as it is, so callers pass it through `checked` first.
 */
export const deedPicture = (parcel: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 200"><rect width="300" height="200" fill="#2f5d3a"/><text x="150" y="111" font-size="32" text-anchor="middle" fill="#f0ede4">${parcel}</text></svg>`

/**
 * Digits, a dot and digits, such as '812.4'; '812' and '812.' are refused.
 */
function checked(parcel: unknown): string {
  if (typeof parcel !== 'string' || !/^\d+\.\d+$/.test(parcel)) throw new Refused(400, { error: 'That is no parcel.' })
  return parcel
}

export const landRoutes = (world: World): Routes => ({
  'GET /api/velmora/parcel/:parcel': ({ part, query, faults }) => {
    const parcel = checked(part('parcel'))
    // The part before the dot is the height of the block: '812.4' lies in district 812.
    const district = Number(parcel.split('.')[0])
    const deed = deedsOf(world, faults).get(parcel)
    const address = query.get('for') ?? ''
    const { vykDistrict, leftToday } = world.apps.land
    const vykOnly = district === vykDistrict
    const priceSats = world.reader.prices.get('morvik-deed') ?? 0
    return {
      founded: deed !== undefined,
      founder: deed?.founder ?? null,
      standing: deed ? [{ kind: 'deed stone' }] : [],
      history: deed ? [{ txid: deed.txid }] : [],
      lease: null,
      district: district <= world.main.tip.height ? { height: district } : null,
      free: isFree(world, address),
      priceSats,
      priceUsd: (priceSats / 1e8) * world.price.usd,
      vykOnly,
      mayFound: !vykOnly || isFree(world, address),
      left: leftToday,
      why: null,
      ...housePayees(world),
    }
  },
  'GET /api/velmora/founded/:address': ({ part, faults }) => ({
    deeds: [...deedsOf(world, faults)]
      .filter(([, { founder }]) => founder === part('address'))
      .map(([parcel, deed]) => {
        // The card may be inscribed in a younger transaction than the deed, so it has its own test
        // for the lag. Until then, both places are null.
        const card = deed.card && !isUnread(world, deed.card.tx.txid, faults.lag ?? 0) ? deed.card : null
        // `card` is where it was inscribed and stays the same; `outpoint` is where it lies now.
        const places = { card: card && outpointOf(card), outpoint: card && outpointOf(placeNow(card)) }
        return { parcel, height: Number(parcel.split('.')[0]), ...places }
      }),
  }),
  'GET /api/deed/land/:file': ({ part }) =>
    new Response(deedPicture(checked(part('file').replace(/\.svg$/, ''))), {
      headers: { 'content-type': 'image/svg+xml' },
    }),
  'POST /api/deed/land/cards': async (call) => {
    const { parcels } = await recordIn(call)
    if (!Array.isArray(parcels) || parcels.length > CARDS_MAX)
      throw new Refused(400, { error: 'A hundred pictures at once, no more.' })
    // One bad parcel refuses the whole request, as `checked` throws before anything is returned.
    return { cards: Object.fromEntries(parcels.map((parcel) => [parcel, deedPicture(checked(parcel))])) }
  },
})
