// What became of an order, and how the user is told.
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { ZortaCheckout } from './order.ts'
import { type ZortaAsset, zortaRequest } from './zorta.ts'

/** "waiting", "seen", "held", one of `ZORTA_FINAL_STATUSES`, `FORGOTTEN`, or a word that is new to this version. */
export type ZortaStatus = string

export const ZORTA_FINAL_STATUSES: readonly ZortaStatus[] = ['completed', 'underpaid', 'failed', 'expired']
/** A word of our own: the partner no longer knows the order. */
export const FORGOTTEN: ZortaStatus = 'forgotten'

export interface ZortaPayment {
  status: ZortaStatus
  mode: string | null
  toAddress: string | null
  toSat: number | null
  receivedSat: number | null
  /** The transaction that pays the order out. For a checkout, it pays BSV. */
  payoutTxid: string | null
  message: string | null
}

const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null)

function numberOf(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

const read = async (id: string): Promise<unknown> => (await zortaRequest(`/pay/${encodeURIComponent(id)}`)).j

function statusIn(answer: unknown): ZortaStatus {
  const status = textOf(pick(answer, 'status'))
  // Don't return "waiting" instead: users who have already paid would read that, start another order and pay again.
  if (!status) throw new Failure('busy', 'Zorta did not say where things stand. Try again in a minute.')
  return status
}

export async function zortaPaymentStatus(id: string): Promise<ZortaPayment> {
  const answer = await read(id)
  const payout = textOf(pick(answer, 'payout_txid'))
  return {
    status: statusIn(answer),
    mode: textOf(pick(answer, 'mode')),
    toAddress: textOf(pick(answer, 'to_address')),
    toSat: numberOf(pick(answer, 'to_sat')),
    receivedSat: numberOf(pick(answer, 'received_sat')),
    payoutTxid: payout && /^[0-9a-f]{64}$/i.test(payout) ? payout.toLowerCase() : null,
    message: textOf(pick(answer, 'message')),
  }
}

/** How a swap stands at the partner. Its payout may be on any chain. */
export async function zortaSwapStatus(id: string): Promise<Pick<ZortaPayment, 'status' | 'payoutTxid' | 'message'>> {
  const answer = await read(id)
  return {
    status: statusIn(answer),
    payoutTxid: textOf(pick(answer, 'payout_txid')) || null,
    message: textOf(pick(answer, 'message')),
  }
}

interface Sides {
  from: ZortaAsset
  to: ZortaAsset
}

const TEXTS: Readonly<Record<string, (sides: Sides) => string>> = {
  waiting: ({ from }) => `Zorta is waiting for your ${from}.`,
  seen: ({ from, to }) => `Zorta has seen your ${from} and is paying the ${to}.`,
  completed: ({ to }) => `Done: Zorta paid the ${to}.`,
  underpaid: ({ to }) => `Zorta paid, but less ${to} than quoted (the price moved, or too little arrived).`,
  held: () => 'Zorta is holding it: a person there will finish it or send your coin back.',
  failed: () => 'It failed at Zorta. Anything it took is sent back to where it came from.',
  expired: () => 'It expired before Zorta saw a payment.',
}

export const zortaStatusText = (status: ZortaStatus, sides: Sides): string =>
  Object.hasOwn(TEXTS, status) ? (TEXTS[status]?.(sides) ?? '') : `Zorta says ${status}.`

export const NO_PAYOUT_YET = 'Zorta names no payment of BSV yet.'

/** Tells the user why a checkout's BSV has not been paid yet, or not as ordered; null if it has been paid. */
export function zortaCheckoutProblem(
  { payWith, toAddress, toSat }: Pick<ZortaCheckout, 'payWith' | 'toAddress' | 'toSat'>,
  payment: ZortaPayment,
): string | null {
  if (payment.status !== 'completed') return zortaStatusText(payment.status, { from: payWith, to: 'BSV' })
  if (payment.mode && payment.mode !== 'checkout') return 'Zorta says that was not a checkout.'
  if (payment.toAddress && payment.toAddress !== toAddress) return "Zorta paid another address than this wallet's."
  if ((payment.receivedSat ?? payment.toSat ?? 0) < toSat) return 'Zorta paid less BSV than this needs.'
  return payment.payoutTxid ? null : NO_PAYOUT_YET
}
