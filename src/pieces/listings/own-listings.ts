// The pieces and numbers that the user has for sale, as far as this device knows. Without this list, the user may not
// be able to take them back.
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'

export interface ListingCacheEntry {
  /** The outpoint at which the piece is locked while it is for sale. */
  lock: string
  /**
   * Identifies the piece, whatever its price. This is its outpoint before it was put up for sale or, if another device
   * did that, the first lock that this device saw.
   */
  coin: string
  name: string
  /** Satoshis. */
  price: number
  /** The user number for sale, or the piece's number if it has one. */
  number?: number
  /** When the piece was listed or, if another device did that, when this device found the listing. In milliseconds. */
  ts: number
}

const isEntry = (value: unknown): value is ListingCacheEntry =>
  (['lock', 'coin', 'name'] as const).every((name) => typeof pick(value, name) === 'string') &&
  typeof pick(value, 'price') === 'number'

export const ownListings = storedList('quenrix.listings.v1', isEntry)
