// An order at our partner Zorta, and the checks on every new order before anything is paid.
import { networkNow, now, timeSince, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { placesOf } from './exact-decimal.ts'
import { ZORTA_DECIMALS, type ZortaAnswer, type ZortaAsset, zortaRequest } from './zorta.ts'

const LIFETIME_S = 1_800
/**
 * How long an order must still last when it is paid. The payment may take that long to arrive, and if it arrives after
 * the order's end, the partner may never pay out.
 */
const LEAST_LIFETIME_MS = 120_000

interface OrderBase {
  /** The partner's payment id. */
  id: string
  /** Needed to cancel the order. */
  secret: string | null
  /** Where to pay. */
  payTo: string
  /** How much to pay, as exact decimal text. */
  amount: string
  /** The payer's address, to which the partner may send the coin back. `toAddress` gets the other coin. */
  fromAddress: string
  toAddress: string
  /** Unix seconds. */
  expiresAt: number
  /** Unix milliseconds, by this device's own clock. */
  createdAt: number
}

/** An order for which the user named the amount to give. */
export interface ZortaSwap extends OrderBase {
  from: ZortaAsset
  to: ZortaAsset
}

/** An order for which the user named the BSV to receive. */
export interface ZortaCheckout extends OrderBase {
  payWith: ZortaAsset
  /** Satoshis. */
  toSat: number
}

type ZortaOrder = ZortaSwap | ZortaCheckout

/** Whether a payment that leaves now should arrive before the order ends. `expiresAt` is in Unix seconds. */
const isInTime = (expiresAt: number): boolean => expiresAt * 1000 >= networkNow() + LEAST_LIFETIME_MS

const textIn = (answer: unknown, field: string): string => {
  const value = pick(answer, field)
  return typeof value === 'string' ? value.trim() : ''
}

/** Reads a new order from the partner's answer. Throws if the order must not be paid. */
export function startedOrder(
  { j }: ZortaAnswer,
  amount: string | null,
  { fromAddress, toAddress }: Pick<OrderBase, 'fromAddress' | 'toAddress'>,
): OrderBase {
  const id = textIn(j, 'payment_id')
  const payTo = textIn(j, 'pay_to')
  if (!id || !payTo || amount === null)
    throw new Failure('refused', 'Zorta did not say where to pay, so nothing was started.')
  const paid = textIn(j, 'to_address')
  if (paid && paid !== toAddress)
    throw new Failure('refused', "Zorta would pay another address than this wallet's, so nothing was paid.")
  const expires = Number(pick(j, 'expires_at'))
  if (expires > 0 && !isInTime(expires))
    throw new Failure('refused', "Zorta's order ends before a payment could arrive, so nothing was paid.")
  return {
    id,
    secret: textIn(j, 'secret') || null,
    payTo,
    amount,
    fromAddress,
    toAddress,
    expiresAt: expires > 0 && Number.isFinite(expires) ? expires : unixNow() + LIFETIME_S,
    createdAt: now(),
  }
}

/**
 * Refuses an amount with more decimals than the coin has, or over one percent more than the user agreed to. The error
 * has the words `named` after the agreed amount, such as "you chose".
 */
export function checkAmount(amount: string, asset: ZortaAsset, agreed: string, named: string): void {
  if (placesOf(amount) > ZORTA_DECIMALS[asset])
    throw new Failure('refused', 'Zorta named an amount the coin cannot be sent in, so nothing was paid.')
  if (Number(amount) > Number(agreed) * 1.01 + 0.000001)
    throw new Failure(
      'refused',
      `Zorta asked for ${amount} ${asset}, more than the ${agreed} ${named}, so nothing was paid.`,
    )
}

/** How long the partner may take to see a payment on another chain. */
export const SEEN_MS = 300_000

/** The error for an order that may have been paid, although the partner has seen no payment. */
export const unheardPayment = ({ amount }: Pick<OrderBase, 'amount'>, asset: ZortaAsset): Failure =>
  new Failure(
    'outcome-unknown',
    `Your ${amount} ${asset} may have gone out, so nothing was paid now. Try again in a few minutes.`,
  )

/**
 * Whether to pay an order again if the partner has seen no payment for it. Returns false if the order is over, so that
 * a new one is needed. Throws if the order is about to end, or if the earlier payment may still arrive: with a new
 * order, the user could then pay twice.
 */
export function canPayAgain(
  { amount, createdAt, expiresAt }: Pick<OrderBase, 'amount' | 'createdAt' | 'expiresAt'>,
  asset: ZortaAsset,
): boolean {
  if (isInTime(expiresAt)) return true
  if (networkNow() < expiresAt * 1000 || timeSince(createdAt) < SEEN_MS) throw unheardPayment({ amount }, asset)
  return false
}

/** Cancels an order that was not paid. Does nothing if the order's secret is not known. */
export async function cancelOrder({ id, secret }: ZortaOrder): Promise<void> {
  if (secret) await zortaRequest(`/pay/${encodeURIComponent(id)}/cancel`, { body: JSON.stringify({ secret }) })
}
