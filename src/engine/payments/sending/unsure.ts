// Payments that may have gone out without an answer, because every way to the miners failed or the phone ended the app.
// If the user asks for one again, the very same transaction is sent, so it never pays twice.

import type { Transaction } from '@bsv/sdk'
import type { PrepareOptions } from '#chain/wallet.ts'
import { now, timeSince, within } from '#common/clock.ts'
import { Contested, codeOf, contestIn, Failure, isUnpaid, messageOf, txidOfBefore } from '#common/errors.ts'
import { wasStopped } from '#common/files/upload.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { liesAt, saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import { FULL_PEEK_MS, SERVICES_LAG_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { JournalEntry, NotedPayment } from '../../records.ts'
import { isRuledOut } from '../following/after-all.ts'
import { MAY_BE_OUT } from '../following/broadcast.ts'
import { isOverruled } from '../spent.ts'
import { noteEnded } from './behind-lock.ts'
import { inShort, payeeOf } from './in-short.ts'
import { forgetShort, noteOpen, noteTaken, openFor, openPayments, shortBefore, strike, writeDown } from './journal.ts'
import { book, bookSent } from './went-out.ts'

const STOPPED = 'You stopped it on its way. It may have gone out all the same.'

/**
 * Writes a signed payment down, then calls `send`. `before` is an earlier try, which may have sent the very same
 * transaction.
 */
export async function sendOnce<Result>(
  wallet: MasterWallet,
  payment: NotedPayment,
  send: () => Promise<Result>,
  before: NotedPayment | undefined = wallet.journal.get(payment.tx.id('hex')),
): Promise<Result> {
  if (!before) await notCutShort(wallet, payment)
  // Note the time of this try. Services lag behind, so the payment only counts as never sent if they still don't have
  // it a while after the last try.
  const tried = before ? { ...payment, at: now() } : payment
  const end = writeDown(wallet, [tried])
  try {
    const result = await send()
    // Use the time that the user was shown for this payment, not that of this try. If they only hear of it after a
    // lock, that time tells them which payment it was.
    endRecord(wallet, payment, true)
    return result
  } catch (error) {
    // If an earlier try may have sent the payment, a refusal of this one does not prove that it never went out.
    if (isUnpaid(error) && (!before || (await neverWent(wallet, before)))) {
      endRecord(wallet, tried, false)
      throw error
    }
    const told = mayBeOut(wallet, before && isUnpaid(error) ? before : tried, error)
    // An error without a code is a fault of the app: throw it as it is, unless an earlier try may have sent the
    // payment.
    throw !before && codeOf(error) === null ? error : told
  } finally {
    end()
  }
}

/**
 * Refuses a payment if the same one was cut short, and went out or still may. This is for payments that can't be sent
 * again because their whole note is missing: a video of 30 MB is too large for one.
 */
async function notCutShort(wallet: MasterWallet, payment: NotedPayment): Promise<void> {
  const before = shortBefore(wallet, payment)
  // The very same transaction does no harm: it pays once, however often it is sent.
  if (!before || before.txid === payment.tx.id('hex')) return
  const { txid, at } = before
  const isOut = await wallet.networkHas(txid, 'now')
  // With the txid, callers keep their notes, or use the file that the earlier try has put on chain.
  if (isOut === null || (!isOut && mayBeOnItsWay(at)))
    throw new Failure(
      'busy',
      'This was being sent when the app closed, and may still be on its way. Try again in a few minutes.',
      { txid },
    )
  // If the user is locking the wallet, they hear nothing of this and will ask again: keep the note for them.
  if (!isOut || !wallet.locking) forgetShort(before)
  if (isOut)
    throw new Failure(
      'refused',
      `This went out when the app closed (transaction ${txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid },
    )
}

/** Ends the record of a payment that went out, or never will. */
function endRecord(wallet: MasterWallet, payment: NotedPayment, isOut: boolean): void {
  // Write the note for the user first: if the app ends in between, they still hear of the payment. Callers who tell the
  // user themselves pass no `request`.
  if (payment.request) noteEnded(wallet, payment.request, { ...inShort(payment), isOut })
  const note = isOut ? noteTaken : strike
  note(wallet, [payment])
  wallet.snapshot()
}

/** Keeps a payment when nobody knows whether it went out, and returns the error that tells the user so. */
export function mayBeOut(wallet: MasterWallet, payment: NotedPayment, cause: unknown): Failure {
  noteOpen(wallet, payment)
  saveLists(wallet)
  return new Failure(
    'outcome-unknown',
    // The answer of the services is only in the cause, because it would read like a refusal.
    contestIn(cause) ?? `${wasStopped(cause) ? STOPPED : MAY_BE_OUT} ${adviceFor(payment)}`,
    { cause },
  )
}

/**
 * What to tell the user. A payment to scripts may be a different one at the next try, because the scripts often change
 * (the time in a record, the tokens spent).
 */
const adviceFor = ({ change }: NotedPayment): string =>
  change?.from === undefined
    ? 'You can safely send it again as it is: you only pay once.'
    : 'Look at your activity before you pay again.'

/**
 * Returns an earlier payment with the same request that may have gone out, unless another payment has used its coins.
 * Skips the payments in `besides`.
 */
export function unsureBefore(
  wallet: MasterWallet,
  request: object,
  besides: ReadonlySet<NotedPayment> = new Set(),
): JournalEntry | null {
  // Take the newest: if an older one lost its coins to another payment, the newest has taken its place.
  return openFor(wallet, request).findLast((one) => !besides.has(one) && !isOverruled(wallet, one.tx)) ?? null
}

/**
 * Whether a payment had already gone out before it is sent again. The user is told so, because they may have meant a
 * second payment.
 */
export async function wasOut(wallet: MasterWallet, { tx, state, seen }: JournalEntry): Promise<boolean> {
  if (seen) return true
  // If nobody can say, a payment that was cut short counts as out, so that the user does not count it twice.
  return (await wallet.networkHas(tx.id('hex'), 'now')) ?? state === 'cut short'
}

/**
 * Describes a payment to scripts. Two payments with the same description count as the same one, whichever wallet pays.
 */
export const scriptWish = (outputs: readonly ScriptOutput[], { inputs }: PrepareOptions = {}): object => ({
  outputs: outputs.map(({ lockingScript, satoshis }) => ({ lockingScript, satoshis })),
  inputs: inputs?.length ? inputs.map(({ outpoint }) => outpoint) : undefined,
})

/**
 * Whether a payment without an answer can no longer go out: either the services still don't have it a while after the
 * last try, or a block holds another payment with one of its coins.
 */
async function neverWent(wallet: MasterWallet, { tx, at }: Pick<NotedPayment, 'tx' | 'at'>): Promise<boolean> {
  const txid = tx.id('hex')
  if (!mayBeOnItsWay(at) && (await wallet.networkHas(txid, 'now')) === false) return true
  return isRuledOut(wallet, txid, spentOutpoints(tx), 'now')
}

/**
 * Sends the very same transaction again with `send`, so that it only pays once. If the payment turns out to have
 * gone out some time ago, books it and throws instead: the user probably means a second payment.
 */
export async function sendAgain<Result>(
  wallet: MasterWallet,
  before: NotedPayment,
  send: () => Promise<Result>,
): Promise<Result> {
  const txid = before.tx.id('hex')
  if (timeSince(before.at) > SERVICES_LAG_MS && (await wallet.networkHas(txid, 'now'))) {
    // After so much time, the user probably means a second payment. Book the first one now: otherwise, the second could
    // spend the same coins and be the very same transaction.
    const isNews = wallet.utxos.some(liesAt(new Set(spentOutpoints(before.tx))))
    if (isNews) bookSent(wallet, before)
    else if (!wallet.ourPays.has(txid)) {
      // Only a read of the chain has noticed the payment so far. Follow it: the miners may still lose it, and the user
      // must hear of that.
      wallet.noteSpent(before.tx)
      wallet.noteSent(before.tx)
    }
    endRecord(wallet, before, true)
    throw new Failure(
      'refused',
      `Your earlier payment went out after all (transaction ${txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid },
    )
  }
  return sendOnce(wallet, before, send, before).finally(reserve(wallet, spentOutpoints(before.tx)))
}

/**
 * How long to ask whether another phone has made the same payment. That is rare, and as long as a service is silent,
 * every payment waits for this.
 */
const ELSEWHERE_MS = 3_000

/**
 * Refuses a payment that the user has already made with another phone. From the same coins, it would be the very same
 * transaction: the miners would take it again, but the payee would get nothing. A wallet that is up to date knows that
 * those coins are spent, so it doesn't have to ask.
 */
export async function notMadeElsewhere(wallet: MasterWallet, payment: NotedPayment): Promise<void> {
  const txid = payment.tx.id('hex')
  const lastLook = Math.max(wallet.lastRefresh, wallet.lastFullPeek)
  const isUpToDate = !wallet.refreshRun && !wallet.isUnread && timeSince(lastLook) < FULL_PEEK_MS
  if (isUpToDate || !(await within(ELSEWHERE_MS, wallet.networkHas(txid, 'now'), null))) return
  const wasCutShort = shortBefore(wallet, payment)?.txid === txid
  bookSent(wallet, payment)
  saveLists(wallet)
  // Only name a payment that was cut short here: any other may have been for something else, and callers would take it
  // for this one.
  throw new Failure(
    'refused',
    `You have already made this payment, perhaps with another phone (transaction ${txid.slice(0, 12)}…), so nothing ` +
      'was sent now. Send it again to pay a second time.',
    wasCutShort ? { txid } : {},
  )
}

/**
 * Sends a signed payment. If another payment has taken one of its coins but is not in a block yet (`Contested`), a
 * miner may still choose ours. So the error says that the outcome is unknown, and the caller must not pay with other
 * coins. Callers who named an input are an exception: their next payment spends that input again, so only one of the
 * two can be mined.
 */
export async function broadcastPayment(
  wallet: MasterWallet,
  tx: Transaction,
  hasNamedInputs: boolean,
): Promise<string> {
  try {
    return await wallet.broadcastTx(tx)
  } catch (cause) {
    if (hasNamedInputs || !(cause instanceof Contested)) throw cause
    throw new Failure('outcome-unknown', messageOf(cause), { cause, txid: tx.id('hex') })
  }
}

/** Sends a payment again that may already be out. Returns whether it is out, and throws if that is still uncertain. */
export async function sendOpen(wallet: MasterWallet, txid: string): Promise<boolean> {
  const before = openPayments(wallet).find(({ tx }) => tx.id('hex') === txid)
  if (!before) return wallet.ourPays.has(txid)
  const broadcastAndBook = async () => {
    const { tx, selection } = before
    await broadcastPayment(wallet, tx, tx.inputs.length > selection.chosen.length)
    book(wallet, before, payeeOf(before))
    saveLists(wallet)
  }
  try {
    await sendAgain(wallet, before, broadcastAndBook)
    return true
  } catch (error) {
    if (isUnpaid(error)) return txidOfBefore(error) !== null
    throw error
  }
}
