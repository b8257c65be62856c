// Land: a district for every block, founded parcel by parcel with signed records, and the pictures of its deeds.
import type { Output } from '../../ledger/records.ts'
import { Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { originOf } from '../ordinals/origins.ts'
import { outpointOf } from '../ordinals/rows.ts'
import { HOUSE_ADDRESS } from './house.ts'
import { housePayees } from './names/names.ts'
import { allRecords, genuineRecords } from './records/index.ts'
import { isFree } from './records/writing.ts'

const CARDS_MAX = 100

interface Deed {
  founder: string
  /** Inscribed by the house when the parcel was founded. */
  inscription: string | null
}

const parcelsIn = ({ parcel, parcels }: Readonly<Record<string, unknown>>): string[] =>
  (Array.isArray(parcels) ? parcels : [parcel]).map(String)

/** Who founded which parcel: the first record that paid the price. */
function deedsOf(world: World): Map<string, Deed> {
  const { main } = world
  const price = world.reader.prices.get('morvik-deed') ?? 0
  const deeds = new Map<string, Deed>()
  for (const { record, author, txid } of genuineRecords(main, 'morvik-deed')) {
    if (record.cards === 0) continue
    const parcels = parcelsIn(record)
    if (!isFree(world, author) && paidIn(world, txid) < price * parcels.length) continue
    const inscription = typeof record.inscription === 'string' ? record.inscription : null
    for (const parcel of parcels) if (!deeds.has(parcel)) deeds.set(parcel, { founder: author, inscription })
  }
  return deeds
}

/** Satoshis that a transaction pays to the network. */
function paidIn(world: World, txid: string): number {
  const { main } = world
  const { one, two } = housePayees(world).network
  const locks = [HOUSE_ADDRESS, one, two].flatMap((address) => (address ? String(main.lockOf(address)) : []))
  const outputs = main.tx(txid)?.outputs ?? []
  return outputs.reduce((sum, { script, satoshis }) => (locks.includes(String(script)) ? sum + satoshis : sum), 0)
}

/** The card of a parcel's deed, where it was inscribed. */
function cardOf({ main }: World, parcel: string, { inscription }: Deed): Output | null {
  const labels = allRecords(main).find(
    ({ tag, record, txid }) =>
      tag === 'map:morvik-deed' && record?.parcel === parcel && (!inscription || txid === inscription),
  )
  return (labels && main.tx(labels.txid)?.outputs[labels.vout]) ?? null
}

function placeNow(card: Output): Output {
  let at = card
  while (at.spentBy) {
    const next = at.spentBy.tx.outputs.find((output) => originOf(output) === card)
    if (!next) break
    at = next
  }
  return at
}

const pictureOf = (parcel: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 300 200"><rect width="300" height="200" fill="#2f5d3a"/><text x="20" y="110" font-size="32" fill="#f0ede4">${parcel}</text></svg>`

function checked(parcel: unknown): string {
  if (typeof parcel !== 'string' || !/^\d+\.\d+$/.test(parcel)) throw new Refused(400, { error: 'That is no parcel.' })
  return parcel
}

export const landRoutes = (world: World): Routes => ({
  'GET /api/velmora/parcel/:parcel': ({ part, query }) => {
    const parcel = checked(part('parcel'))
    const district = Number(parcel.split('.')[0])
    return {
      founded: deedsOf(world).has(parcel),
      district: district <= world.main.tip.height ? { height: district } : null,
      free: isFree(world, query.get('for') ?? ''),
      priceSats: world.reader.prices.get('morvik-deed') ?? 0,
      ...housePayees(world),
    }
  },
  'GET /api/velmora/founded/:address': ({ part }) => ({
    deeds: [...deedsOf(world)]
      .filter(([, { founder }]) => founder === part('address'))
      .map(([parcel, deed]) => {
        const card = cardOf(world, parcel, deed)
        const places = { card: card && outpointOf(card), outpoint: card && outpointOf(placeNow(card)) }
        return { parcel, height: Number(parcel.split('.')[0]), ...places }
      }),
  }),
  'GET /api/deed/land/:file': ({ part }) =>
    new Response(pictureOf(checked(part('file').replace(/\.svg$/, ''))), {
      headers: { 'content-type': 'image/svg+xml' },
    }),
  'POST /api/deed/land/cards': async (call) => {
    const { parcels } = await recordIn(call)
    if (!Array.isArray(parcels) || parcels.length > CARDS_MAX)
      throw new Refused(400, { error: 'A hundred pictures at once, no more.' })
    return { cards: Object.fromEntries(parcels.map((parcel) => [parcel, pictureOf(checked(parcel))])) }
  },
})
