// Reads the user's orders on the market, and takes steps such as "shipped" or "received".

import { unixHere } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { listCacheGet, listCachePut, listCacheTerm } from '#common/storage/list-cache.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { settlePurchases } from './buying/buy.ts'
import { allPurchases, type Purchase } from './buying/purchases.ts'
import type { Outcome } from './escrow/sign.ts'
import { collectOwn, dropDuty, keepDuty, signDuties, signDuty } from './escrow/unsigned.ts'
import { isEscrowed, type MarketOrder, type MarketOrders, readOrders } from './reading.ts'
import { market, type Network, writeRecord } from './records.ts'

const keyOf = (me: string) => `orders|${me}`

/** The orders as they were last read; undefined if they are not in memory. */
export const knownOrders = (me: string): MarketOrders | undefined => listCacheGet(keyOf(me))

interface OrdersRead extends MarketOrders {
  /** Errors for the user, about things that could not be finished. */
  troubles: readonly string[]
}

/** Reads the orders, and finishes purchases that were interrupted. Show the `troubles` to the user. */
export const readOwnOrders = (me: string): Promise<OrdersRead> => readAndFinish(me, hearing())

/** Like `readOwnOrders`, but in the background, where the user sees no errors. Leaves out `collectOwn`. */
export const finishOrders = async (me: string): Promise<void> => void (await readAndFinish(me, () => false))

/**
 * Reads the orders again while the user looks at them, and signs for a dispute that the other side has raised since.
 */
export async function watchOrders(me: string): Promise<MarketOrders> {
  const orders = await readOrders(me)
  collectOwn(me, orders)
  return orders
}

async function readAndFinish(me: string, isHeard: () => boolean): Promise<OrdersRead> {
  const term = listCacheTerm()
  const orders = await readOrders(me)
  if (term === listCacheTerm()) listCachePut(keyOf(me), orders)
  if (isHeard()) collectOwn(me, orders)
  const own = allPurchases().filter((purchase) => purchase.me === me)
  return { ...orders, troubles: [...(await settlePurchases(own, orders, isHeard)), ...(await signDuties(me, orders))] }
}

/** How many seconds the reader may need to list a paid order. */
const LISTED_AFTER_S = 900
/** The status of a paid order that the reader has not listed after 15 minutes. */
export const NOT_LISTED = 'not listed'

/** Paid purchases that the reader does not list yet, in the form of orders. */
export const sendingOrders = (me: string, { buying }: MarketOrders, purchases: readonly Purchase[]): MarketOrder[] =>
  purchases.flatMap(({ txid, listing, title, total, at, seller, inEscrow, ...purchase }) =>
    txid && purchase.me === me && !buying.some((order) => order.txid === txid)
      ? [
          {
            txid,
            listing,
            title,
            status: unixHere() - at > LISTED_AFTER_S ? NOT_LISTED : 'sending',
            total,
            ts: at,
            buyer: me,
            seller,
            escrow: inEscrow,
          },
        ]
      : [],
  )

export type Side = 'buyer' | 'seller'

interface StepKind {
  p: string
  /** How each side signs for the escrow in this step. If a side is missing, it does not sign. */
  signs: Partial<Record<Side, Outcome>>
  /** The statuses by which the app recognises that this step was taken. */
  shownBy: readonly string[]
}

const STEPS = {
  fulfil: { p: 'morvik-fulfil', signs: { seller: 'release' }, shownBy: ['shipped', 'complete'] },
  receive: { p: 'morvik-receive', signs: { buyer: 'release' }, shownBy: ['complete'] },
  dispute: { p: 'morvik-dispute', signs: { buyer: 'refund' }, shownBy: ['disputed', 'resolved'] },
  review: { p: 'morvik-review', signs: {}, shownBy: [] },
} as const satisfies Record<string, StepKind>

export type Step = keyof typeof STEPS

export interface StepTaken {
  txid: string
  /** The result of signing for the escrow. Not set if there was nothing to sign. */
  escrow?: { text: string } | { trouble: string }
}

/**
 * The orders that the user has reviewed on this device. The reader would accept a second review, and doesn't say if
 * there is one already.
 */
const reviewed = storedList('quenrix.reviewed.v1', (value) => typeof value === 'string')
const reviewOf = ({ txid }: Pick<MarketOrder, 'txid'>, side: Side): string => `${side} ${txid}`

export const isReviewed = (order: Pick<MarketOrder, 'txid'>, side: Side): boolean =>
  reviewed.all().includes(reviewOf(order, side))

/** Takes a step in an order, and signs for its escrow if necessary. */
export async function takeStep(
  order: MarketOrder,
  side: Side,
  step: Step,
  said: Readonly<Record<string, unknown>> = {},
  network: Network = market,
): Promise<StepTaken> {
  const { p, signs, shownBy }: StepKind = STEPS[step]
  const outcome = isEscrowed(order) ? signs[side] : undefined
  if (!outcome) {
    const txid = await writeRecord({ p, order: order.txid, ...said }, network)
    if (step === 'review' && !isReviewed(order, side)) reviewed.add(reviewOf(order, side))
    return { txid }
  }

  const { address: me } = await window.quenrix.wallet.identityAddress()
  const duty = { me, order: order.txid, outcome }
  // Remember the missing signature before the step is taken. If the app is closed right after the step, nothing else
  // would show that the signature is missing.
  if (!keepDuty({ ...duty, shownBy }))
    throw new Failure(
      'invalid',
      'This device has no room left to keep your part of the escrow safe. Free some space first.',
    )
  const txid = await writeRecord({ p, order: order.txid, ...said }, network).catch((error) => {
    if (codeOf(error) === 'refused') dropDuty(duty)
    throw error
  })
  const written = { ...duty, shownBy: [] }
  keepDuty(written)
  const escrow = await signDuty(written).catch((error) => ({ trouble: messageOf(error) }))
  return { txid, escrow }
}
