// Money that comes back: a payee who declines a payment returns the money in a payment of their own.

import { verifyNonce } from '@bsv/sdk'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { outputAt } from '#chain/tx/read.ts'
import { within } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { count, maybe, type Read, readAs, record, TXID, text } from '#common/shape.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import type { ClientWallet } from '../wallet-signer.ts'
import { paymentOf } from './payment-token.ts'

/** The earlier payment whose money comes back, as the message about the new payment names it. */
const Returned = record({
  txid: TXID,
  customInstructions: record({ derivationPrefix: text, derivationSuffix: text }),
  outputIndex: maybe(count),
})
export type ReturnedPayment = Read<typeof Returned>

/** How long the check on the chain may take. After that, the payment is listed like any other. */
const PATIENCE_MS = 3_000
/** How many payments to ask the chain about: somebody who was paid once could claim to return thousands. */
const LOOKS_MAX = 50

/**
 * Returns a function that tells whether a waiting payment brings back money that `wallet` once sent to the same person.
 */
export function ownMoney(wallet: ClientWallet): (payment: WaitingPayment) => Promise<boolean> {
  /** By what the message says. Its id could be used again for another payment. */
  const looks = new Map<string, Promise<boolean>>()
  return async (payment) => {
    const { sender, token } = payment
    const returned = readAs(Returned, pick(token, 'returned'))
    if (!returned || !(await isMadeBy(wallet, returned))) return false
    const claim = JSON.stringify([sender, token.amount, returned])
    const known = looks.get(claim)
    if (!known && looks.size >= LOOKS_MAX) return false
    const look = known ?? wasPaid(wallet, payment, returned)
    looks.set(claim, look)
    // If nobody could say, ask again next time.
    look.catch(() => looks.delete(claim))
    return within(PATIENCE_MS, look, false).catch(() => false)
  }
}

/**
 * Whether this wallet made the payment. Only the wallet itself can make a nonce that it recognises, so nobody can
 * invent one.
 */
async function isMadeBy(wallet: ClientWallet, { customInstructions }: ReturnedPayment): Promise<boolean> {
  return verifyNonce(customInstructions.derivationPrefix, wallet).catch(() => false)
}

/**
 * Whether the earlier payment went to the person who now returns money, and was at least as large as what they return.
 */
async function wasPaid(
  wallet: ClientWallet,
  { sender, token: { amount } }: WaitingPayment,
  { txid, customInstructions, outputIndex = 0 }: ReturnedPayment,
): Promise<boolean> {
  const raw = await rawTransaction(txid)
  const paid = raw && outputAt(raw, outputIndex)
  if (!paid || paid.sats < amount) return false
  const { outputs = [] } = await paymentOf(wallet, sender, { customInstructions, amount })
  return outputs[0]?.lockingScript === paid.script
}
