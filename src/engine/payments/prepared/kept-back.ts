// Payments that are signed and kept back until their caller sends or discards them.
import { Transaction } from '@bsv/sdk'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { inputSatoshis } from '#chain/payments/fee.ts'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import type { PreparedPayment, PrepareOptions, ScriptPaymentOptions } from '#chain/wallet.ts'
import { toBase64, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import type { HeldPayment, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { cancelKept, forgetKept, keepPrepared } from '../../holdings/kept.ts'
import { saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { NotedPayment, PreparedEntry } from '../../records.ts'
import { outlinesFirst, wholeFirst } from '../outlines-first.ts'
import { payOrTell } from '../sending/behind-lock.ts'
import {
  broadcastPayment,
  notMadeElsewhere,
  scriptWish,
  sendAgain,
  sendOnce,
  unsureBefore,
  wasOut,
} from '../sending/unsure.ts'
import { book } from '../sending/went-out.ts'
import { askedNow } from '../with-coins.ts'
import { type SignedPayment, withSigned } from './sign.ts'

/**
 * Signs a payment without sending it, and keeps it under a new reference. Other payments that are short of coins may
 * take the coins of this one. With `untilSent`, they wait until this payment is sent.
 */
export const prepareToScripts = (
  wallet: MasterWallet,
  outputs: readonly ScriptOutput[],
  { untilSent = false, ...options }: PrepareOptions = {},
): Promise<PreparedPayment> => {
  const { isUsers, inputs } = options
  const keep = async ({ entry, fee }: SignedPayment) => {
    const reference = newReference()
    wallet.prepared.set(reference, entry)
    if (untilSent) reserveCoins(wallet, entry)
    return { reference, tx: entry.tx, fee }
  }
  // Sites get the whole transactions that the coins come from.
  const reader = isUsers && !inputs?.length ? wholeFirst(wallet) : wallet.woc
  return withSigned(wallet, outputs, { ...options, isHandedOn: true }, keep, reader)
}

/** Keeps other payments from taking this payment's coins until `releaseCoins` is called. */
function reserveCoins(wallet: MasterWallet, entry: PreparedEntry): void {
  entry.release ??= reserve(wallet, [...entry.chosen.map(outpointOf), ...entry.owned])
}

function releaseCoins(entry: PreparedEntry | undefined): void {
  entry?.release?.()
  if (entry) entry.release = undefined
}

/**
 * Lets the user's other payments take the coins of a payment that was prepared with `untilSent`. Call this before you
 * ask the user about that payment: nothing else should have to wait for the answer.
 */
export const letOthersPay = ({ prepared }: MasterWallet, reference: string): void =>
  releaseCoins(prepared.get(reference))

const newReference = (): string => toBase64(randomBytes(16))

/**
 * Sends a payment that was signed earlier. If that fails, it can be sent again and still pays only once. If `request`
 * says what was asked for, users who didn't see how the payment ended are told at the next start.
 */
export async function commitPrepared(
  wallet: MasterWallet,
  reference: string,
  request = '',
): Promise<{ txid: string; rawTx: string }> {
  const entry = wallet.prepared.get(reference)
  if (!entry) throw new Failure('not-found', 'No prepared transaction under that reference.')
  // If the payment is asked for twice at once, it is still sent and booked only once.
  entry.sending ??= sendKept(wallet, reference, entry, request).finally(() => {
    entry.sending = undefined
  })
  return { txid: await entry.sending, rawTx: entry.tx.toHex() }
}

/** What the journal notes of a payment. */
const noteOf = ({ tx, change, chosen }: PreparedEntry, request = '', estimatedFee = 0): NotedPayment => ({
  tx,
  change,
  selection: { chosen, total: inputSatoshis(tx), estimatedFee },
  request,
  at: now(),
})

async function sendKept(
  wallet: MasterWallet,
  reference: string,
  entry: PreparedEntry,
  request: string,
): Promise<string> {
  const { tx, owned } = entry
  // Note a copy of the transaction as it is now. A caller who unlocks inputs of their own may change the scripts for
  // the next try, which makes it another transaction.
  const asSent = owned.length > 0 ? Transaction.fromHexEF(tx.toHexEF()) : tx
  reserveCoins(wallet, entry)
  try {
    return await sendOnce(wallet, { ...noteOf(entry, request), tx: asSent }, async () => {
      const txid = await broadcastPayment(wallet, tx, owned.length > 0)
      wallet.prepared.delete(reference)
      forgetKept(wallet, reference)
      book(wallet, entry)
      saveLists(wallet)
      return txid
    })
  } finally {
    releaseCoins(entry)
  }
}

/**
 * Refuses a payment that the user has already made with another phone. Don't call this for one that a site may have
 * sent.
 */
export async function requireNew(wallet: MasterWallet, reference: string): Promise<void> {
  const entry = wallet.prepared.get(reference)
  // An earlier try of this phone is in the journal, and can safely be sent again.
  if (!entry || wallet.journal.has(entry.tx.id('hex'))) return
  await notMadeElsewhere(wallet, noteOf(entry))
}

/**
 * Forgets a payment that was kept back, so that its coins are free again. Returns false if nothing was kept under this
 * reference.
 */
export function discardPrepared(wallet: MasterWallet, reference: string): boolean {
  const entry = wallet.prepared.get(reference)
  // A payment that is being sent keeps its coins until that has ended.
  if (!entry?.sending) releaseCoins(entry)
  cancelKept(wallet, reference)
  return wallet.prepared.delete(reference)
}

/** The indexes of the change that comes after the outputs that the caller asked for. */
export function preparedChange({ prepared }: MasterWallet, reference: string): number[] {
  const entry = prepared.get(reference)
  return entry ? entry.tx.outputs.map((_, index) => index).slice(entry.change.from) : []
}

/**
 * Pays scripts in one transaction. With `sign: false`, the payment is signed all the same, but kept under its reference
 * instead of being sent.
 */
export async function sendToScripts(
  wallet: MasterWallet,
  outputs: readonly ScriptOutput[],
  {
    fromSourceIds,
    asked = askedNow(wallet, fromSourceIds),
    inputs,
    sign,
    isUsers = sign !== false,
    onSigned,
  }: ScriptPaymentOptions = {},
): Promise<ScriptPayment> {
  const options = { fromSourceIds, inputs }
  if (sign === false) {
    const { reference, tx, fee } = await wallet.prepareToScripts(outputs, { ...options, asked, isUsers })
    return { txid: tx.id('hex'), rawTx: tx.toHex(), fee, broadcast: false, reference }
  }
  const wish = scriptWish(outputs, options)
  const broadcastAndBook = async ({ entry, fee }: Sendable): Promise<ScriptPayment> => {
    onSigned?.({ txid: entry.tx.id('hex'), rawTx: entry.tx.toHex() })
    const txid = await broadcastPayment(wallet, entry.tx, Boolean(inputs?.length))
    book(wallet, entry)
    saveLists(wallet)
    return { txid, rawTx: entry.tx.toHex(), fee, broadcast: true, reference: newReference() }
  }
  const before = unsureBefore(wallet, wish)
  if (before?.change) {
    const { tx, change, selection } = before
    const entry = { tx, change: { from: tx.outputs.length, ...change } }
    const isFromBefore = await wasOut(wallet, before)
    const paid = await sendAgain(wallet, before, () => broadcastAndBook({ entry, fee: selection.estimatedFee })).catch(
      (error) => {
        if (codeOf(error) !== 'coins-gone' || inputs?.length) throw error
        // Another payment has taken the coins, and this payment never went out: other coins may pay.
        return wallet.sendToScripts(outputs, { ...options, asked, onSigned })
      },
    )
    return isFromBefore ? { ...paid, before: before.at } : paid
  }
  // Whoever signs for a named input may need to see the whole transactions that the coins come from.
  const reader = inputs?.length ? wallet.woc : outlinesFirst(wallet)
  // This payment is sent right away, so it is not kept among the prepared ones.
  const pay = () =>
    withSigned(
      wallet,
      outputs,
      { ...options, asked, isUsers },
      (payment) =>
        sendOnce(wallet, noteOf(payment.entry, JSON.stringify(wish), payment.fee), () => broadcastAndBook(payment)),
      reader,
    )
  return payOrTell(wallet, wish, satoshisIn(outputs), pay)
}

interface Sendable {
  entry: Pick<PreparedEntry, 'tx' | 'change'>
  fee: number
}

/**
 * Signs a payment to an address without sending it. The caller passes it on in another way, such as by radio. Its coins
 * stay set aside for it.
 */
export async function radioPayment(wallet: MasterWallet, to: string, satoshis: number): Promise<HeldPayment> {
  assertMainnetAddress(to)
  if (!Number.isSafeInteger(satoshis) || satoshis < 1)
    throw new Failure('invalid', 'Send at least one satoshi, in whole satoshis.')
  const sources = wallet.appSpendingSourceIds()
  const { txid, rawTx, fee, reference } = await wallet.sendToScripts(
    [{ lockingScript: toHex(p2pkhScript(to.trim())), satoshis }],
    { sign: false, isUsers: true, ...(sources.length > 0 && { fromSourceIds: sources }) },
  )
  const payment = { txid, rawTx, fee, reference }
  keepPrepared(wallet, payment, { to: to.trim(), satoshis })
  return payment
}
