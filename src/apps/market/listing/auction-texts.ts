// Puts the state of an auction into words.
import { unixNow } from '#common/clock.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { isOver } from '#people/market/bidding.ts'
import type { Auction } from '#people/market/listing.ts'
import type { AuctionState } from '#people/market/reading.ts'
import { amountText, type Currency, usdText } from '#people/market/texts.ts'

const MINUTE = 60
const HOUR = 3600
const DAY = 86_400

/** "2d 5h", "3h 12m", "4m", "now". */
export function timeLeft(end: number, now = unixNow()): string {
  const left = end - now
  const part = (unit: number, within = Number.POSITIVE_INFINITY) => Math.floor((left % within) / unit)
  if (left <= 0) return 'now'
  if (left >= DAY) return `${part(DAY)}d ${part(HOUR, DAY)}h`
  if (left >= HOUR) return `${part(HOUR)}h ${part(MINUTE, HOUR)}m`
  return `${Math.max(1, part(MINUTE))}m`
}

export function auctionLine(auction: Auction, state: AuctionState | null, currency: Currency): string {
  const { high, bids = 0 } = state ?? {}
  const stands = high
    ? `high bid ${amountText(high.amount, currency)} (${bids} ${bids === 1 ? 'bid' : 'bids'})`
    : `reserve ${amountText(auction.reserve, currency)}, no bids yet`
  return `Auction · ${stands} · ${isOver(auction, state) ? 'ended' : `ends in ${timeLeft(auction.end)}`}`
}

export const AUCTION_SOLD = 'It is sold, so the auction is over.'

/** What the seller should know before they change the listing or take it down. */
export function ownAuctionText(auction: Auction, state: AuctionState | null, currency: Currency): string {
  const stands = `${auctionLine(auction, state, currency)}.`
  if (!isOver(auction, state)) return stands
  const { winner } = state ?? {}
  if (!winner) return `${stands} Editing it restarts the auction.`
  // Editing keeps the bids, so a winner who does not pay would still be the highest bidder.
  const paid = `The winner can pay ${amountText(winner.amount, currency)} for it.`
  return `${stands} ${paid} Editing it opens it for more bids. If nobody pays, take it down and list it again.`
}

const ASKED_FROM_DOLLARS = 5

/** Whether to ask before a bid: if it is large, or if nobody knows what it is worth. */
export const asksBeforeBid = (amount: number, currency: Currency, usdPerBsv: number | undefined): boolean =>
  currency === 'USD'
    ? amount >= ASKED_FROM_DOLLARS * 100
    : !usdPerBsv || (amount / SATS_PER_BSV) * usdPerBsv >= ASKED_FROM_DOLLARS

export const bidHint = (least: number, currency: Currency): string =>
  currency === 'USD' ? `${usdText(least)} or more` : `${groupDigits(least)} sats or more`
