// Names, order and collections of the user's Sigils, which are Twetch's collectibles. The screen calls them Zevizo, and
// a single one a Derev.
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { slugOf } from '#people/twetch/addresses.ts'

export const sigilCollectionName = ({
  collectionName,
  seriesName,
}: Pick<SigilAsset, 'collectionName' | 'seriesName'>): string => collectionName || seriesName || 'Other Sigils'

export function sigilName(sigil: Pick<SigilAsset, 'name' | 'number' | 'collectionName' | 'seriesName'>): string {
  if (sigil.name) return sigil.name
  const collection = sigilCollectionName(sigil)
  return sigil.number === null ? collection : `${collection} #${sigil.number}`
}

/** The id of the Sigil's collection at Twetch's market; null if unknown. */
export const sigilMarketCollection = ({
  marketCollection,
  collectionId,
  version,
}: Pick<SigilAsset, 'marketCollection' | 'collectionId' | 'version'>): string | null =>
  marketCollection || (version === 1 && collectionId) || null

const lockOf = ({ issuerPubKey }: Pick<SigilAsset, 'issuerPubKey'>) => issuerPubKey.toLowerCase()

export const belongsTo = (sigil: SigilAsset, { id, lock }: Pick<MarketCollection, 'id' | 'lock'>): boolean =>
  sigil.collectionId === id || sigil.marketCollection === id || lockOf(sigil) === lock

/** The collection that a Sigil belongs to, if Twetch lists it. */
export const listedCollectionOf = (
  sigil: SigilAsset,
  collections: readonly MarketCollection[],
): MarketCollection | undefined => {
  const market = sigilMarketCollection(sigil)
  return collections.find(({ id, lock }) => id === market || lock === lockOf(sigil))
}

interface SigilGroup {
  label: string
  sigils: SigilAsset[]
}

/**
 * Groups the Sigils that match the filter by collection. The collection with the most Sigils comes first. In a
 * collection, they are sorted by number, and those without a number come last.
 */
export function groupSigils(sigils: readonly SigilAsset[], filter: string): SigilGroup[] {
  const wanted = filter.trim().toLowerCase()
  const groups = new Map<string, SigilAsset[]>()
  for (const sigil of sigils) {
    const label = sigilCollectionName(sigil)
    if (!`${sigilName(sigil)} ${label} ${sigil.number ?? ''}`.toLowerCase().includes(wanted)) continue
    const group = groups.get(label)
    if (group) group.push(sigil)
    else groups.set(label, [sigil])
  }
  const place = ({ number }: SigilAsset) => number ?? Number.MAX_VALUE
  return [...groups]
    .map(([label, members]) => ({ label, sigils: members.sort((a, b) => place(a) - place(b)) }))
    .sort((a, b) => b.sigils.length - a.sigils.length)
}

/** Counts the user's Sigils. The returned function says how many of them belong to a collection. */
export function heldCounter(sigils: readonly SigilAsset[]): (collection: MarketCollection) => number {
  const counts = new Map<string, number>()
  for (const sigil of sigils) {
    const key = sigil.marketCollection || lockOf(sigil)
    counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  return ({ id, lock }) => (counts.get(id) ?? 0) + (counts.get(lock) ?? 0)
}

export const ORDERS = { traded: 'Most traded', floor: 'Lowest floor', twetch: "Twetch's order" } as const
export type Order = keyof typeof ORDERS

export function ordered(collections: readonly MarketCollection[], order: Order): readonly MarketCollection[] {
  const floor = ({ floorSats }: MarketCollection) => floorSats ?? Number.MAX_VALUE
  if (order === 'traded') return collections.toSorted((a, b) => b.volumeSats - a.volumeSats)
  return order === 'floor' ? collections.toSorted((a, b) => floor(a) - floor(b)) : collections
}

/** Finds a collection by its id, or by its name as Twetch writes it in addresses. */
export function findCollection(
  collections: readonly MarketCollection[],
  wanted: string | null,
): MarketCollection | undefined {
  const name = wanted?.toLowerCase()
  return name ? collections.find((one) => one.id.toLowerCase() === name || slugOf(one.name) === name) : undefined
}

/** How many of a collection's pieces share a trait, as a percentage; null if that is not known. */
export function traitShare(count: number | null, circulating: number): string | null {
  if (!count || !circulating) return null
  return `${((100 * count) / circulating).toFixed(count * 100 < circulating ? 2 : 1)}%`
}
