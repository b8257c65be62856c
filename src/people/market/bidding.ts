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

/** The lowest amount that the next bid may have. */
export const leastBid = ({ reserve, min_inc }: Auction, state: AuctionState | null): number =>
  Math.max(reserve, state?.high ? state.high.amount + min_inc : 0, 1)

/** Whether the auction has ended, according to the network or to the clock. */
export const isOver = ({ end }: Auction, state: AuctionState | null): boolean =>
  state?.ended === true || end <= unixNow()

const OwnBid = record({ listing: TXID, amount: count, end: number })
type OwnBid = Read<typeof OwnBid>

/**
 * The last bid that was made on this device in each running auction. The network does not say whose bid is the highest.
 */
const ownBids = storedList('quenrix.bids.v1', (value): value is OwnBid => readAs(OwnBid, value) !== null)

function noteBid(bid: OwnBid): void {
  ownBids.drop(({ listing, end }) => listing === bid.listing || end <= unixNow())
  ownBids.add(bid)
}

/** Tells users whether their own bid is the highest, so that they don't outbid themselves. Empty if that is unknown. */
export function ownBidText({ txid, currency }: MarketListing, state: AuctionState | null): string {
  const own = ownBids.all().find(({ listing }) => listing === txid)
  const highest = state?.high?.amount ?? 0
  if (own?.amount === highest)
    return 'That is your bid: you are the highest bidder, unless somebody bid the same before you.'
  // Don't say "you were outbid": the higher bid may be the user's own, from another phone. If their bid is above the
  // highest one, it may never have arrived, so say nothing.
  return own && own.amount < highest ? `Your ${amountText(own.amount, currency)} is not the highest bid.` : ''
}

/** Warns the user if the wallet holds too little money for a bid. Empty if it holds enough, or if that is unknown. */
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
  // The highest bid has exactly this amount, so it may be the user's own. Say so, or they might outbid themselves.
  return new Failure(
    'invalid',
    `${atLeast}. The highest is ${amountText(amount, currency)}: if that is your bid, it still counts.`,
  )
}

/**
 * The `attempt` for `sendSameRecord`. If an answer gets lost and the user soon bids the same again, the same signed bid
 * is sent, even if it is already the highest.
 */
const bids = {}

const bid = (txid: string, amount: number, network: Network = market): Promise<string> =>
  sendSameRecord(bids, [txid, amount], async () => {
    const signer = await currentSigner()
    const { listing, auction: state } = await readListing(txid)
    if (!listing?.auction) throw new Failure('refused', 'That is no longer at auction. Nothing was bid.')
    // The seller may have accepted an offer in the meantime.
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
 * Places a bid, and returns its txid. Before signing, reads the auction again, and throws if the bid would not count.
 */
export const placeBid = onePurchase(
  async (txid: string, amount: number, network?: Network) => {
    const placed = await bid(txid, amount, network)
    noteHighBid(txid, amount)
    return placed
  },
  ([txid, amount]) => [txid, amount],
)
