// The message by which a payee finds a payment. It has the transaction, and what the payee's key for the money is
// derived from.
import { type AtomicBEEF, type CreateActionArgs, createNonce, Transaction, type WalletInterface } from '@bsv/sdk'
import { BRC29_PROTOCOL } from '#chain/keys/key-paths.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import type { ReturnedPayment } from './own-money.ts'
import type { UndeliveredPayment } from './undelivered.ts'

/** The message box in which these messages wait. */
export const PAYMENT_BOX = 'payment_inbox'
export const PAYMENT_PROTOCOL: [level: 2, name: string] = [2, BRC29_PROTOCOL[1]]

export interface PaymentToken {
  /** What the payee's key for the money is derived from. */
  customInstructions: { derivationPrefix: string; derivationSuffix: string }
  /** Atomic BEEF. */
  transaction: number[]
  amount: number
  outputIndex?: number
  /** The earlier payment whose money this one returns. */
  returned?: ReturnedPayment
}

/** The message to the payee as it is before the payment is made: without the transaction. */
export type Draft = Omit<PaymentToken, 'transaction'>

export async function newDraft(wallet: WalletInterface, amount: number, returned?: ReturnedPayment): Promise<Draft> {
  const derivationPrefix = await createNonce(wallet)
  const derivationSuffix = await createNonce(wallet)
  return { customInstructions: { derivationPrefix, derivationSuffix }, amount, ...(returned && { returned }) }
}

export const draftIn = ({ body }: Pick<UndeliveredPayment, 'body'>): Draft => JSON.parse(body)

/** Identifies a payment: this part of the message is different for each one. */
export const nonceOf = ({ customInstructions }: Draft): string => customInstructions.derivationPrefix

export const bodyOf = ({ customInstructions, amount, returned }: Draft, transaction: ArrayLike<number>): string =>
  JSON.stringify({ customInstructions, transaction: Array.from(transaction), amount, returned })

/**
 * Returns the order for the wallet that pays. The same draft always gives exactly the same order, so that the wallet
 * recognises a payment that is asked for again.
 */
export async function paymentOf(
  wallet: WalletInterface,
  recipient: string,
  { customInstructions: { derivationPrefix, derivationSuffix }, amount, returned }: Draft,
): Promise<CreateActionArgs> {
  const { publicKey } = await wallet.getPublicKey({
    protocolID: PAYMENT_PROTOCOL,
    keyID: `${derivationPrefix} ${derivationSuffix}`,
    counterparty: recipient,
  })
  const lockingScript = toHex(p2pkhOfHash(hash160(fromHex(publicKey))))
  return {
    description: 'PeerPay payment',
    labels: ['peerpay'],
    outputs: [{ satoshis: amount, lockingScript, outputDescription: 'Payment to a person' }],
    // Send back the very money that came. If no miner takes it, its payer gets nothing, either.
    ...(returned && {
      inputs: [{ outpoint: `${returned.txid}.${returned.outputIndex ?? 0}`, inputDescription: 'The money that came' }],
    }),
    options: { randomizeOutputs: false },
  }
}

/**
 * With more bytes than this, a payment is handed on without the transactions that its money comes from. The message is
 * five times as long, and the box gives each request 30 seconds. On a line of 1 Mbit/s, this much comes through.
 */
const WITH_PARENTS_MAX = 700_000

/**
 * Returns a payment as its payee gets it. The transactions that its money comes from come along: other wallets refuse a
 * payment that they can't check. They are only left out if they are too large for a message, as a video is. The payee
 * would fetch it at every look into the box.
 */
export async function forPayee(payment: AtomicBEEF): Promise<AtomicBEEF> {
  if (payment.length <= WITH_PARENTS_MAX) return payment
  return withoutParents(Transaction.fromAtomicBEEF(payment).toHex())
}

/** The message to the payee, without the transactions that the money comes from. */
export async function shortBodyOf({ body }: Pick<UndeliveredPayment, 'body'>): Promise<string> {
  const token: PaymentToken = JSON.parse(body)
  return bodyOf(token, await withoutParents(Transaction.fromAtomicBEEF(token.transaction).toHex()))
}

async function withoutParents(rawTx: string): Promise<number[]> {
  return Transaction.fromHex(rawTx).toAtomicBEEF(true)
}

/**
 * The payment with its whole message; null while the chain does not know it. Fails when nobody can say whether it went
 * out.
 */
export async function completed(payment: UndeliveredPayment): Promise<UndeliveredPayment | null> {
  const { unsure, ...known } = payment
  if (!unsure) return payment
  const raw = await rawTransaction(unsure.txid)
  if (raw === null) return null
  return { at: unsure.at, ...known, body: bodyOf(draftIn(payment), await withoutParents(raw)) }
}
