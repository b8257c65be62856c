// Bids on an auction.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { onePurchase } from '../paying/one-purchase.ts'
import { checkStillInFront, currentSigner } from '../signer.ts'
import type { Auction } from './listing.ts'
import { type AuctionState, readListing } from './reading.ts'
import { type Network, writeRecord } from './records.ts'
import { amountText } from './texts.ts'

/** The lowest bid that counts. */
export const leastBid = ({ reserve, min_inc }: Auction, state: AuctionState | null): number =>
  Math.max(reserve, state?.high ? state.high.amount + min_inc : 0, 1)

/** The network tells of the end a moment after it. */
export const isOver = ({ end }: Auction, state: AuctionState | null): boolean =>
  state?.ended === true || end <= unixNow()

/** Bids, if that still counts: what the bidder has read may be an hour old. Gives the bid's txid. */
export const placeBid = onePurchase(bid, ([txid, amount]) => [txid, amount])

async function bid(txid: string, amount: number, network?: Network): Promise<string> {
  const signer = await currentSigner()
  const { listing, auction: state } = await readListing(txid)
  if (!listing?.auction) throw new Failure('refused', 'That is no longer at auction. Nothing was bid.')
  if (isOver(listing.auction, state)) throw new Failure('refused', 'This auction has ended. Nothing was bid.')
  const least = leastBid(listing.auction, state)
  if (amount < least) throw new Failure('invalid', `a bid must be at least ${amountText(least, listing.currency)}`)
  await checkStillInFront(signer?.address)
  return writeRecord({ p: 'morvik-bid', listing: txid, amount }, network)
}
