import { ownListings, type TokenListingCacheEntry } from '#chain/tokens/own-listings.ts'
import type { Listed } from '#common/types/facade-assets.ts'
import { keepFromSigning } from '#pieces/listings/keep-from-signing.ts'

/**
 * Puts tokens up for sale. Before they leave, notes on this device at which outpoint they will be locked: without that
 * note, the user may not be able to take them back.
 */
export function listForSale(sale: Omit<TokenListingCacheEntry, 'lock'>): Promise<Listed> {
  const { id, amt, dec, price } = sale
  const entryAt = (lock: string) => ({ lock, ...sale })
  return keepFromSigning(ownListings, entryAt, (onSigned) =>
    window.quenrix.wallet.listToken({ id, amt, dec, priceSats: price, onSigned }),
  )
}
