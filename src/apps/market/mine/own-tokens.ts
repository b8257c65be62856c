// Changes the price of a token listing of the user, or takes the tokens back. Leaves all other listings in the device's
// list alone, because another window may have just changed them.
import { dropOver, ownListings, type TokenListingCacheEntry } from '#chain/tokens/own-listings.ts'
import { keepFromSigning } from '#pieces/listings/keep-from-signing.ts'

const isAt =
  (lock: string) =>
  (entry: TokenListingCacheEntry): boolean =>
    entry.lock === lock

export async function repriceTokens(entry: TokenListingCacheEntry, price: number): Promise<void> {
  const { lock, id, amt } = entry
  const renewed = (at: string): TokenListingCacheEntry => ({ ...entry, lock: at, price, before: lock })
  // Until the wallet answers, the tokens may be at the old or at the new outpoint, so the device's list keeps both.
  const listed = await keepFromSigning(ownListings, renewed, (onSigned) =>
    window.quenrix.wallet.relistToken({ lock, id, amt, priceSats: price, onSigned }),
  )
  if (!ownListings.all().some(isAt(lock))) return
  const { before: _, ...settled } = renewed(listed.lock)
  ownListings.drop((other) => other.before === lock || other.lock === entry.before)
  ownListings.replace(isAt(lock), settled)
}

export async function takeBackTokens({ lock, id, amt }: TokenListingCacheEntry): Promise<void> {
  await window.quenrix.wallet.unlistToken({ lock, id, amt })
  dropOver(lock)
}
