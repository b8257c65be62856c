// What can be done with an order, depending on its state.

import { formatBsv } from '#common/texts/money.ts'
import { shippedText } from '#people/market/buying/buy.ts'
import type { MarketListing } from '#people/market/listing.ts'
import type { Side, Step } from '#people/market/orders.ts'
import type { Proceeds } from '#people/market/proceeds.ts'
import type { MarketOrder } from '#people/market/reading.ts'
import type { News } from '#ui/use-work.ts'

const BY_STATUS: Readonly<Record<string, Readonly<Record<Side, readonly Step[]>>>> = {
  paid: { seller: ['dispute', 'fulfil'], buyer: ['dispute'] },
  shipped: { seller: ['dispute'], buyer: ['dispute', 'receive'] },
  complete: { seller: ['review'], buyer: ['review'] },
  resolved: { seller: ['review'], buyer: ['review'] },
}

export const stepsFor = ({ status }: Pick<MarketOrder, 'status'>, side: Side): readonly Step[] =>
  BY_STATUS[status]?.[side] ?? []

const PAID = {
  buyer: 'Waiting for the seller to send it.',
  seller: 'Send it, then mark it shipped.',
}
/** For orders that the seller can't mark as shipped here. */
const PAID_ELSEWHERE = { ...PAID, seller: 'Send it to the buyer.' }
const STANDS: Readonly<Record<string, Readonly<Record<Side, string>>>> = {
  sending: { buyer: 'Your payment is on its way to the seller.', seller: '' },
  paid: PAID,
  'paid-escrow': PAID_ELSEWHERE,
  'paid-usd': PAID_ELSEWHERE,
  shipped: {
    buyer: 'It is on its way to you. Say so when it has arrived.',
    seller: 'Waiting for the buyer to say that it arrived.',
  },
  complete: { buyer: 'It arrived.', seller: 'It arrived.' },
  disputed: {
    buyer: 'An arbiter is looking into what went wrong.',
    seller: 'An arbiter is looking into what went wrong.',
  },
  resolved: { buyer: 'The arbiter has settled it.', seller: 'The arbiter has settled it.' },
}

/** Where an order stands and what comes next; "" if that is unknown. */
export const standText = ({ status }: Pick<MarketOrder, 'status'>, side: Side): string => STANDS[status]?.[side] ?? ''

/** The statuses of orders that may be refunded, so that the seller keeps what was bought. */
const REFUNDED = new Set(['disputed', 'resolved'])
export const OVERSOLD =
  'This buyer has paid, but somebody else had bought the last one. If you have another, send it. If not, press “Something is wrong”.'

/** Whether the seller had none left when this order was paid. Two people can buy the last one at the same moment. */
export function isOversold(
  { txid, listing, status, ts }: MarketOrder,
  selling: readonly MarketOrder[],
  listings: readonly MarketListing[],
): boolean {
  const stock = listings.find((one) => one.txid === listing && one.kind === 'good')?.qty
  if (status !== 'paid' || stock === undefined) return false
  const earlier = selling.filter(
    (one) =>
      one.listing === listing && (one.ts < ts || (one.ts === ts && one.txid < txid)) && !REFUNDED.has(one.status),
  )
  return earlier.length >= stock
}

/** Says where the money of an order is, to the seller or to the buyer. */
export function proceedsText({ sats, state }: Proceeds, { status }: Pick<MarketOrder, 'status'>, side: Side): string {
  const isBack = state.startsWith('refund')
  if (side === 'buyer') {
    if (isBack) return `You got ${formatBsv(sats)} BSV back.`
    return state === 'held' ? 'The money is still in escrow.' : 'The money went to the seller.'
  }
  if (isBack) return 'The money went back to the buyer.'
  const comes = state !== 'held' ? 'got' : status === 'disputed' ? 'may get' : 'will get'
  return `You ${comes} ${formatBsv(sats)} BSV: the price less the network's share.`
}

/** The state of an order after each step; a review does not change it. */
const AFTER: Readonly<Partial<Record<Step, string>>> = { fulfil: 'shipped', receive: 'complete', dispute: 'disputed' }

interface Taken {
  order: MarketOrder
  step: Step
}

/**
 * Returns the order as the user's last step left it. The network takes a few seconds to list a step, and nobody should
 * take it twice.
 */
export function afterSteps(order: MarketOrder, taken: readonly Taken[]): MarketOrder {
  const last = taken.findLast((one) => one.order.txid === order.txid && one.order.status === order.status)
  return { ...order, status: (last && AFTER[last.step]) ?? order.status }
}

const WITH_ADDRESS = new Set(['paid', 'paid-escrow', 'paid-usd', 'shipped', 'disputed'])

/** Whether the seller can still look up where to ship the order. */
export const hasAddress = ({ status, buyer }: Pick<MarketOrder, 'status' | 'buyer'>): boolean =>
  buyer !== null && WITH_ADDRESS.has(status)

/**
 * Returns the message after a purchase. If the shipping address did not reach the seller, the message is a warning: the
 * buyer then has to send the address themselves.
 */
export const boughtNews = (text: string, shipped: string): News => ({
  tone: shipped === 'sent' || shipped === 'none' ? 'good' : 'bad',
  text: `${text}${shippedText(shipped)}`,
})
