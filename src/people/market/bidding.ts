// Bids on an auction.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { count, number, type Read, readAs, record, TXID } from '#common/shape.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { bsvAndDollars, SATS_PER_BSV } from '#common/texts/money.ts'
import { knownPrice } from '#reader/known-price.ts'
import { onePurchase } from '../paying/one-purchase.ts'
import { sendSameRecord } from '../reader/same-record.ts'
import { checkStillInFront, currentSigner } from '../signer.ts'
import { type Auction, isSoldOut, type MarketListing } from './listing.ts'
import { type AuctionState, noteHighBid, readListing } from './reading.ts'
import { market, type Network } from './records.ts'
import { amountText, type Currency } from './texts.ts'

/** The lowest bid that counts. */
export const leastBid = ({ reserve, min_inc }: Auction, state: AuctionState | null): number =>
  Math.max(reserve, state?.high ? state.high.amount + min_inc : 0, 1)

/** Whether the auction has ended. The network may say so a moment late, so the clock counts, too. */
export const isOver = ({ end }: Auction, state: AuctionState | null): boolean =>
  state?.ended === true || end <= unixNow()

const OwnBid = record({ listing: TXID, amount: count, end: number })
type OwnBid = Read<typeof OwnBid>

/** The last bid that was made on this device in each running auction. The network does not say whose bid is the highest. */
const ownBids = storedList('quenrix.bids.v1', (value): value is OwnBid => readAs(OwnBid, value) !== null)

function noteBid(bid: OwnBid): void {
  ownBids.drop(({ listing, end }) => listing === bid.listing || end <= unixNow())
  ownBids.add(bid)
}

/**
 * What to tell users about their own bid, so that they don't outbid themselves or think that they are still the highest bidder. Empty if
 * nothing can be said.
 */
export function ownBidText({ txid, currency }: MarketListing, state: AuctionState | null): string {
  const own = ownBids.all().find(({ listing }) => listing === txid)
  const highest = state?.high?.amount ?? 0
  if (own?.amount === highest)
    return 'That is your bid: you are the highest bidder, unless somebody bid the same before you.'
  // Don't call users outbid: the higher bid may be their own, from another phone. Say nothing if their bid is above the highest, since it
  // may never have arrived.
  return own && own.amount < highest ? `Your ${amountText(own.amount, currency)} is not the highest bid.` : ''
}

/** A warning if the wallet holds too little to pay a bid now; empty if it holds enough, or if nobody knows. */
export async function shortText(amount: number, currency: Currency): Promise<string> {
  const { spendableSatoshis: held, lastRefresh } = await window.quenrix.wallet.state()
  const usd = knownPrice()
  const sats = currency === 'BSV' ? amount : usd && (amount / 100 / usd) * SATS_PER_BSV
  if (!lastRefresh || sats === null || sats <= held) return ''
  return `Your wallet holds less: ${bsvAndDollars(held, usd)}. Add the rest before the auction ends.`
}

function tooLow(amount: number, least: number, currency: Currency, state: AuctionState | null): Failure {
  const atLeast = `a bid must be at least ${amountText(least, currency)}`
  if (amount !== state?.high?.amount) return new Failure('invalid', atLeast)
  // The highest bid is exactly this amount, and may be the user's own: if they never heard that it was accepted, they would outbid
  // themselves.
  return new Failure(
    'invalid',
    `${atLeast}. The highest is ${amountText(amount, currency)}: if that is your bid, it still counts.`,
  )
}

/**
 * Stands for all bids in `sendSameRecord`. If an answer was lost and the user soon presses again, the same signed bid is sent, even if it
 * is the highest by now.
 */
const bids = {}

const bid = (txid: string, amount: number, network: Network = market): Promise<string> =>
  sendSameRecord(bids, [txid, amount], async () => {
    const signer = await currentSigner()
    const { listing, auction: state } = await readListing(txid)
    if (!listing?.auction) throw new Failure('refused', 'That is no longer at auction. Nothing was bid.')
    // Its seller may have accepted an offer.
    if (isSoldOut(listing)) throw new Failure('refused', 'It has just been sold. Nothing was bid.')
    if (isOver(listing.auction, state)) throw new Failure('refused', 'This auction has ended. Nothing was bid.')
    const least = leastBid(listing.auction, state)
    if (amount < least) throw tooLow(amount, least, listing.currency, state)
    await checkStillInFront(signer?.address)
    const signed = await network.sign({ p: 'morvik-bid', listing: txid, amount })
    noteBid({ listing: txid, amount, end: listing.auction.end })
    return () => network.postSigned('post', signed)
  })

/**
 * Places a bid and returns its txid. Reads the auction again first, since what the bidder saw may be an hour old, and throws if the bid
 * would no longer count.
 */
export const placeBid = onePurchase(
  async (txid: string, amount: number, network?: Network) => {
    const placed = await bid(txid, amount, network)
    noteHighBid(txid, amount)
    return placed
  },
  ([txid, amount]) => [txid, amount],
)
