// Chooses which listings of a token to buy with a given amount of BSV, and buys them.
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import type { TokenListing } from '#common/types/facade-assets.ts'

export function pricePerToken({ price, amt, dec }: TokenListing): number {
  const tokens = Number(amt) / 10 ** (dec || 0)
  return tokens > 0 ? price / tokens : Number.POSITIVE_INFINITY
}

export interface ListingPlan {
  take: readonly TokenListing[]
  sats: number
  amt: bigint
}

/** Chooses the cheapest listings that `budgetSats` can pay for. Skips listings that cost more than is left. */
export function planListingBuy(listings: readonly TokenListing[], budgetSats: number): ListingPlan {
  const take: TokenListing[] = []
  let sats = 0
  for (const listing of listings.toSorted((a, b) => pricePerToken(a) - pricePerToken(b))) {
    if (listing.price <= 0 || sats + listing.price > budgetSats) continue
    take.push(listing)
    sats += listing.price
  }
  return { take, sats, amt: take.reduce((sum, { amt }) => sum + BigInt(amt), 0n) }
}

/**
 * Buys the listings, in one transaction if possible. Calls `onBought` after each transaction, since a later one may
 * fail.
 */
export async function buyListings(
  id: string,
  take: readonly TokenListing[],
  onBought: (txid: string, count: number) => void,
): Promise<void> {
  const { wallet } = window.quenrix
  const offers = take.map(({ outpoint, amt, script, price }) => ({ outpoint, amt, script, price }))
  if (offers.length > 1 && offers.every(({ script }) => decodeV2(script))) {
    const { txid } = await wallet.buyLaunch({ id, steps: offers })
    onBought(txid, offers.length)
    return
  }
  for (const listing of offers) {
    const { txid } = await wallet.buyToken({ id, listing })
    onBought(txid, 1)
  }
}

const GONE = /spent|missing|not found|double/i

/**
 * Returns the error to show after a failed purchase. Explains it if somebody else has bought a listing first. That is
 * not certain while the purchase may still go through.
 */
export function buyFailure(error: unknown): unknown {
  const message = messageOf(error)
  if (!isUnpaid(error) || !GONE.test(message)) return error
  const words = 'Someone bought one of those listings first, so nothing more was bought.'
  return new Failure('refused', `${words} The market has been read again: try again. (${message})`, { cause: error })
}
