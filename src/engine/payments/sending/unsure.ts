// Sends that may have gone out although nobody said so: every way to the miners failed, or the phone ended the app in the
// middle. Sent again as it was, each goes out as the same transaction: so it never pays twice.
import type { Transaction } from '@bsv/sdk'
import type { PrepareOptions } from '#chain/wallet.ts'
import { now, timeSince } from '#common/clock.ts'
import { Contested, codeOf, contestIn, Failure, isUnpaid, messageOf, txidOfBefore } from '#common/errors.ts'
import { wasStopped } from '#common/files/upload.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { liesAt, saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import { SERVICES_LAG_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { JournalEntry, NotedPayment } from '../../records.ts'
import { isRuledOut } from '../following/after-all.ts'
import { MAY_BE_OUT } from '../following/broadcast.ts'
import { noteEnded } from './behind-lock.ts'
import { inShort, payeeOf } from './in-short.ts'
import { forgetFile, noteOpen, noteTaken, openFor, openPayments, sameFileBefore, strike, writeDown } from './journal.ts'
import { book, bookSent } from './went-out.ts'

const STOPPED = 'You stopped it on its way. It may have gone out all the same.'

/** Writes a signed send down, and hands it over with `deliver`. */
export async function handOverOnce<Result>(
  wallet: MasterWallet,
  payment: NotedPayment,
  deliver: () => Promise<Result>,
): Promise<Result> {
  await notTheSameFile(wallet, payment.tx)
  return handOver(wallet, payment, deliver)
}

/** `before`: an earlier try may have sent the very same transaction. */
async function handOver<Result>(
  wallet: MasterWallet,
  payment: NotedPayment,
  deliver: () => Promise<Result>,
  before: NotedPayment | undefined = wallet.journal.get(payment.tx.id('hex')),
): Promise<Result> {
  // Services lag behind each try: they must miss it for a while after the last one that may have sent it.
  const tried = before ? { ...payment, at: now() } : payment
  const end = writeDown(wallet, [tried])
  try {
    const result = await deliver()
    // With the time that its user knows, not that of this try: told after a lock, it says which payment is meant.
    settle(wallet, payment, true)
    return result
  } catch (error) {
    // That a later try was refused says nothing of the first.
    if (isUnpaid(error) && (!before || (await neverWent(wallet, before)))) {
      settle(wallet, tried, false)
      throw error
    }
    const told = mayBeOut(wallet, before && isUnpaid(error) ? before : tried, error)
    // A fault of the app is told as it is.
    throw !before && codeOf(error) === null ? error : told
  } finally {
    end()
  }
}

/** It went out, or never will. */
function settle(wallet: MasterWallet, payment: NotedPayment, isOut: boolean): void {
  // The note for its user comes first: the app may end before the next one. Of a payment without a name whoever asked for it tells them.
  if (payment.request) noteEnded(wallet, payment.request, { ...inShort(payment), isOut })
  const note = isOut ? noteTaken : strike
  note(wallet, [payment])
  wallet.snapshot()
}

/** Keeps a payment of which nobody knows whether it went out, and gives what the user is told. */
export function mayBeOut(wallet: MasterWallet, payment: NotedPayment, cause: unknown): Failure {
  noteOpen(wallet, payment)
  saveLists(wallet)
  return new Failure(
    'outcome-unknown',
    // What the routes said would read as a refusal: it stays in the cause.
    contestIn(cause) ?? `${wasStopped(cause) ? STOPPED : MAY_BE_OUT} ${adviceFor(payment)}`,
    { cause },
  )
}

/** Scripts are often made anew for each try (the time in a record, the tokens spent): then it would be another payment. */
const adviceFor = ({ change }: NotedPayment): string =>
  change?.from === undefined
    ? 'You can safely send it again as it is: you only pay once.'
    : 'Look at your activity before you pay again.'

/** The same send, when it may have gone out before and no other payment has used its coins. */
export function unsureBefore(
  wallet: MasterWallet,
  request: object,
  besides: ReadonlySet<NotedPayment> = new Set(),
): JournalEntry | null {
  const open = openFor(wallet, request)
  if (open.length === 0) return null
  const spent = wallet.spentLatelyOutpoints()
  const isOpen = ({ tx }: NotedPayment) =>
    wallet.ourPays.has(tx.id('hex')) || !spentOutpoints(tx).some((outpoint) => spent.has(outpoint))
  // An older one may have lost its coins to another payment: the newest stands in for it.
  return open.findLast((payment) => !besides.has(payment) && isOpen(payment)) ?? null
}

/** Whether the chain has it before it is sent again: whoever saw it in the history may have meant a second payment. */
export async function wasOut(wallet: MasterWallet, { tx, state, seen }: JournalEntry): Promise<boolean> {
  if (seen) return true
  // Where nobody can say, it may have gone out on a phone that was lost: its user must not count it a second time.
  return (await wallet.networkHas(tx.id('hex'), 'now')) ?? state === 'cut short'
}

/** What makes two payments to scripts the same one, whichever wallet pays. */
export const scriptWish = (outputs: readonly ScriptOutput[], { inputs }: PrepareOptions = {}): object => ({
  outputs: outputs.map(({ lockingScript, satoshis }) => ({ lockingScript, satoshis })),
  inputs: inputs?.length ? inputs.map(({ outpoint }) => outpoint) : undefined,
})

/**
 * Whether a payment without an answer is over, now that a later try was refused. That says nothing of the first, and services lag
 * behind the miners: they must miss it for a while, or a block have another payment with one of its coins.
 */
export async function neverWent(wallet: MasterWallet, { tx, at }: Pick<NotedPayment, 'tx' | 'at'>): Promise<boolean> {
  const txid = tx.id('hex')
  if (timeSince(at) > SERVICES_LAG_MS && (await wallet.networkHas(txid, 'now')) === false) return true
  return isRuledOut(wallet, txid, spentOutpoints(tx), 'now')
}

/** Hands over the very transaction of before with `deliver`: however often it is sent, it pays once. */
export async function sendAgain<Result>(
  wallet: MasterWallet,
  before: NotedPayment,
  deliver: () => Promise<Result>,
): Promise<Result> {
  const txid = before.tx.id('hex')
  if (timeSince(before.at) > SERVICES_LAG_MS && (await wallet.networkHas(txid, 'now'))) {
    // So much later the user may well mean a second payment: made of the same coins, it would be this one again.
    const isNews = wallet.utxos.some(liesAt(new Set(spentOutpoints(before.tx))))
    if (isNews) bookSent(wallet, before)
    else if (!wallet.ourPays.has(txid)) {
      // Only a read of the chain knows of it: the miners may lose it yet, and somebody must say so.
      wallet.noteSpent(before.tx)
      wallet.noteSent(before.tx)
    }
    settle(wallet, before, true)
    throw new Failure(
      'refused',
      `Your earlier payment went out after all (transaction ${txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid },
    )
  }
  return handOver(wallet, before, deliver, before).finally(reserve(wallet, spentOutpoints(before.tx)))
}

/**
 * Sends a signed payment. When another one has taken its coin and no block has either (`Contested`), it must not be made anew with other
 * coins: a miner may still choose the first, and both would be paid. With an input that the caller named it may: the next try spends that
 * one again, and only one of both can be mined.
 */
export async function handToMiners(wallet: MasterWallet, tx: Transaction, hasNamedInputs: boolean): Promise<string> {
  try {
    return await wallet.broadcastTx(tx)
  } catch (cause) {
    if (hasNamedInputs || !(cause instanceof Contested)) throw cause
    throw new Failure('outcome-unknown', messageOf(cause), { cause, txid: tx.id('hex') })
  }
}

/**
 * Hands over once more what may be out, for whoever would have to make it anew; answers whether it is. No service need know of it yet:
 * the miners say so themselves.
 */
export async function sendOpen(wallet: MasterWallet, txid: string): Promise<boolean> {
  const before = openPayments(wallet).find(({ tx }) => tx.id('hex') === txid)
  if (!before) return wallet.ourPays.has(txid)
  const deliver = async () => {
    const { tx, selection } = before
    await handToMiners(wallet, tx, tx.inputs.length > selection.chosen.length)
    book(wallet, before, payeeOf(before))
    saveLists(wallet)
  }
  try {
    await sendAgain(wallet, before, deliver)
    return true
  } catch (error) {
    if (isUnpaid(error)) return txidOfBefore(error) !== null
    throw error
  }
}

/** Refuses a payment whose file went out, or may have gone, with one that the phone cut short. */
async function notTheSameFile(wallet: MasterWallet, tx: Transaction): Promise<void> {
  const before = sameFileBefore(wallet, tx)
  if (!before) return
  const isOut = await wallet.networkHas(before.txid, 'now')
  if (isOut === null || (!isOut && timeSince(before.at) < SERVICES_LAG_MS))
    throw new Failure(
      'busy',
      'This was being sent when the app closed, and may still be on its way. Try again in a few minutes.',
    )
  // Whoever locks the wallet meanwhile hears nothing of it, and asks again.
  if (!isOut || !wallet.locking) forgetFile(before)
  if (isOut)
    throw new Failure(
      'refused',
      `This went out when the app closed (transaction ${before.txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid: before.txid },
    )
}
