// Works out what many parcels cost together. All parcels of a district have the same price and need the same
// permission, so asking about one parcel that is not taken is enough. If land costs this identity money, also reads
// which of the others are taken.
import { codeOf, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import { foundedAmong, type ParcelQuote, quoteOf } from './reader.ts'

const DISTRICTS_AT_ONCE = 6

interface LandOffer {
  /** The parcels to found, in the order given, without those that are known to be taken. */
  parcels: string[]
  /** What some of these parcels cost together, in satoshis. */
  priceOf(parcels: readonly string[]): number
  /** The quote that names who is paid; null if no parcel is left. */
  payees: ParcelQuote | null
  /** The parcels that are known to be taken. */
  held: string[]
  /** Parcels that this identity may not found, and why. */
  refused: { parcels: string[]; why: string }[]
}

interface DistrictOffer {
  parcels: string[]
  quote: ParcelQuote | null
  held: string[]
  refusal?: unknown
}

const NONE: ReadonlySet<string> = new Set()

const districtOf = (parcel: string): string => parcel.slice(0, parcel.indexOf('.'))

/**
 * Works out what the parcels cost, and which of them to found. Throws if some are not taken but this identity may found
 * none of those, or if a district's price can't be read.
 */
export async function landOffer(reader: string, asked: readonly string[], identity: string): Promise<LandOffer> {
  const byDistrict = new Map<string, string[]>()
  for (const parcel of asked)
    byDistrict.set(districtOf(parcel), [...(byDistrict.get(districtOf(parcel)) ?? []), parcel])
  const offers = await askDistricts(reader, [...byDistrict.values()], identity)

  const refused = offers.filter((offer) => 'refusal' in offer)
  const quotes = offers.flatMap(({ quote }) => quote ?? [])
  if (quotes.length === 0 && refused[0]) throw refused[0].refusal
  const open = new Set(offers.flatMap((offer) => ('refusal' in offer ? [] : offer.parcels)))
  const prices = new Map(offers.flatMap(({ parcels, quote }) => parcels.map((id) => [id, quote?.price ?? 0] as const)))
  return {
    parcels: asked.filter((id) => open.has(id)),
    priceOf: (parcels) => parcels.reduce((sum, id) => sum + (prices.get(id) ?? 0), 0),
    payees: quotes.find(({ price }) => price > 0) ?? quotes[0] ?? null,
    held: offers.flatMap(({ held }) => held),
    refused: refused.map(({ parcels, refusal }) => ({ parcels, why: messageOf(refusal) })),
  }
}

async function askDistricts(reader: string, districts: string[][], identity: string): Promise<DistrictOffer[]> {
  const [first, ...others] = districts
  if (!first) return []
  const offer = await askDistrict(reader, first, identity)
  // If this identity never pays for land, don't ask about the other districts: there may be thousands.
  if (offer.quote?.free) return [offer, ...others.map((parcels) => ({ parcels, quote: offer.quote, held: [] }))]
  return [offer, ...(await mapLimited(others, DISTRICTS_AT_ONCE, (parcels) => askDistrict(reader, parcels, identity)))]
}

/**
 * Asks about the district's parcels one by one, until one is not taken yet or the reader refuses this identity.
 */
async function askDistrict(reader: string, parcels: string[], identity: string): Promise<DistrictOffer> {
  for (const [at, parcel] of parcels.entries()) {
    const held = parcels.slice(0, at)
    try {
      const quote = await quoteOf(reader, parcel, identity)
      if (quote.founded) continue
      const others = parcels.slice(at + 1)
      const taken = quote.price > 0 && others.length > 0 ? await foundedAmong(reader, others, parcel) : NONE
      const isTaken = (id: string) => taken.has(id)
      return {
        quote,
        parcels: [parcel, ...others.filter((id) => !isTaken(id))],
        held: [...held, ...others.filter(isTaken)],
      }
    } catch (refusal) {
      if (codeOf(refusal) !== 'refused') throw refusal
      return { quote: null, parcels: parcels.slice(at), held, refusal }
    }
  }
  return { quote: null, parcels: [], held: parcels }
}
