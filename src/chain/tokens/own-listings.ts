// The user's token listings that this device knows of: made here, or found in the index or the wallet's history. The
// user can only take back listings that are in this list.
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'

export interface TokenListingCacheEntry {
  /** The outpoint of the sale lock. */
  lock: string
  /** The token's id. */
  id: string
  sym: string
  /** In the smallest unit. */
  amt: string
  dec: number
  /** The price of the whole amount, in satoshis. */
  price: number
  /** The earlier lock, if the price is being changed and nobody knows yet which of the two locks holds the tokens. */
  before?: string
}

const isEntry = (value: unknown): value is TokenListingCacheEntry =>
  (['lock', 'id', 'sym', 'amt'] as const).every((name) => typeof pick(value, name) === 'string') &&
  typeof pick(value, 'price') === 'number'

export const ownListings = storedList('quenrix.tokenListings.v1', isEntry)

/** Whether this device knows the listing as the user's own. Nobody should buy from themselves. */
export const isOwnListing = ({ outpoint }: { outpoint: string }): boolean =>
  ownListings.all().some(({ lock }) => lock === outpoint)

/**
 * Drops a listing that was sold or taken back. If a change of its price got no answer, the listing may be known under
 * two locks, and both are dropped.
 */
export function dropOver(lock: string): void {
  const before = ownListings.all().find((entry) => entry.lock === lock)?.before
  ownListings.drop((entry) => entry.lock === lock || entry.lock === before || entry.before === lock)
}

/**
 * Forgets a listing that is over. If it only got a new price, or if the payment for it never went out, the same tokens
 * may be listed under another lock, and that listing stays.
 */
export function forgetListing({ lock, end }: SaleOver): void {
  if (end === 'repriced' || end === 'unsent') ownListings.drop((entry) => entry.lock === lock)
  else dropOver(lock)
}
