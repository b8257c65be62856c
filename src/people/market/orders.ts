// The orders of an identity, and the steps that move one on.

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

/** As they were read last while the wallet was open. */
export const knownOrders = (me: string): MarketOrders | undefined => listCacheGet(keyOf(me))

interface OrdersRead extends MarketOrders {
  /** What could not be brought to its end. */
  troubles: readonly string[]
}

/** Reads the orders, and finishes what a lost answer or the app's end had left open. The troubles are for the user's eyes. */
export const readOwnOrders = (me: string): Promise<OrdersRead> => readAndFinish(me, true)

/** The same behind the screens, where nobody hears of troubles. */
export const finishOrders = async (me: string): Promise<void> => void (await readAndFinish(me, false))

async function readAndFinish(me: string, isHeard: boolean): Promise<OrdersRead> {
  const orders = await readOrders(me)
  listCachePut(keyOf(me), orders)
  if (isHeard) collectOwn(me, orders)
  const own = allPurchases().filter((purchase) => purchase.me === me)
  return { ...orders, troubles: [...(await settlePurchases(own, orders, isHeard)), ...(await signDuties(me, orders))] }
}

/** After so long an order that is paid should be listed. */
const LISTED_AFTER_S = 900
/** What the status of one says that is not. */
export const NOT_LISTED = 'not listed'

/** Purchases of which the reader does not tell yet, as orders that are on their way. */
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
  /** What an escrow's party signs with it. */
  signs: Partial<Record<Side, Outcome>>
  /** The statuses of an order for which it was written. */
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
  /** What the escrow's side came to; none when there was nothing to sign. */
  escrow?: { text: string } | { trouble: string }
}

/** Reviews that were left here: the network tells of none, and each more would count. */
const reviewed = storedList('quenrix.reviewed.v1', (value) => typeof value === 'string')
const reviewOf = ({ txid }: Pick<MarketOrder, 'txid'>, side: Side): string => `${side} ${txid}`

export const isReviewed = (order: Pick<MarketOrder, 'txid'>, side: Side): boolean =>
  reviewed.all().includes(reviewOf(order, side))

/** Writes a step, and signs the escrow's side that belongs to it once the step is written. */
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
  // The step's button is gone once it is written: after the app's end nobody else would know that a signature is missing.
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
