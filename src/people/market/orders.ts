// The orders of an identity, and the steps that buyer and seller take in them.

import { unixHere } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { listCacheGet, listCachePut } from '#common/storage/list-cache.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { settlePurchases } from './buying/buy.ts'
import { allPurchases, type Purchase } from './buying/purchases.ts'
import type { Outcome } from './escrow/sign.ts'
import { collectOwn, dropDuty, keepDuty, signDuties, signDuty } from './escrow/unsigned.ts'
import { isEscrowed, type MarketOrder, type MarketOrders, readOrders } from './reading.ts'
import { market, type Network, writeRecord } from './records.ts'

const keyOf = (me: string) => `orders|${me}`

/** The orders as they were last read since the wallet was unlocked. */
export const knownOrders = (me: string): MarketOrders | undefined => listCacheGet(keyOf(me))

interface OrdersRead extends MarketOrders {
  /** What could not be finished, in words for the user. */
  troubles: readonly string[]
}

/** Reads the orders, and finishes what a lost answer or a closed app left open. Show the `troubles` to the user. */
export const readOwnOrders = (me: string): Promise<OrdersRead> => readAndFinish(me, true)

/** Reads and finishes the orders in the background, where nobody gets to read the troubles. */
export const finishOrders = async (me: string): Promise<void> => void (await readAndFinish(me, false))

async function readAndFinish(me: string, isHeard: boolean): Promise<OrdersRead> {
  const orders = await readOrders(me)
  listCachePut(keyOf(me), orders)
  if (isHeard) collectOwn(me, orders)
  const own = allPurchases().filter((purchase) => purchase.me === me)
  return { ...orders, troubles: [...(await settlePurchases(own, orders, isHeard)), ...(await signDuties(me, orders))] }
}

/** How long the reader may take to list an order that is paid. */
const LISTED_AFTER_S = 900
/** The status shown for a paid order that the reader still does not list after that time. */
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
  /** The outcome of the escrow that each side signs for with this step. A side that is missing signs nothing. */
  signs: Partial<Record<Side, Outcome>>
  /** The order statuses that show that this step was written. */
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
  /** What came of the escrow signature; missing if there was nothing to sign. */
  escrow?: { text: string } | { trouble: string }
}

/**
 * The orders that were reviewed on this device. The reader does not say whether an order was reviewed, and a second review would count as
 * well.
 */
const reviewed = storedList('quenrix.reviewed.v1', (value) => typeof value === 'string')
const reviewOf = ({ txid }: Pick<MarketOrder, 'txid'>, side: Side): string => `${side} ${txid}`

export const isReviewed = (order: Pick<MarketOrder, 'txid'>, side: Side): boolean =>
  reviewed.all().includes(reviewOf(order, side))

/** Writes a step and, once it is written, signs for the escrow if the step calls for that. */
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
  // Note the signature that is owed before the step is written. Afterwards, the step's button is gone, and if the app were closed then, it
  // would not know that a signature is missing.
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
