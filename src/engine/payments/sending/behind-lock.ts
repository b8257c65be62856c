// Payments that ended while the user was locking the wallet or leaving the app. The app tells the user at the next
// start, so that they don't pay a second time.
import { toHex, utf8 } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { codeOf, isUnpaid, unsureTxidOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { onceRead } from '#common/paying/hearing.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { EndedPayment } from '#common/types/wallet.ts'
import { OUR_PAYS_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { openFor } from './journal.ts'

interface Ended extends EndedPayment {
  /** An address of the wallet, which shows whose payment it was. */
  address: string
  /** Only for a payment that failed: a hash of what was asked for, by which the app recognises the next try. */
  asked?: string
}

const isEnded = (row: unknown): row is Ended =>
  ['txid', 'address'].every((name) => typeof pick(row, name) === 'string') &&
  ['at', 'sent'].every((name) => typeof pick(row, name) === 'number') &&
  typeof pick(row, 'isOut') === 'boolean'

/**
 * On a full device, the list takes the room that is reserved for notes of payments: a user who never hears of a payment
 * might make it again.
 */
const ended = storedList('quenrix.wallet.behind-lock.v1', isEnded, writeNote)

const isOld = ({ at }: Ended): boolean => timeSince(at) > OUR_PAYS_MS

const nameOf = ({ sources }: MasterWallet, request: string): string =>
  toHex(sha256(utf8(`${sources[0]?.id} ${request}`)))

/**
 * Notes how a payment ended, and drops the notes of earlier tries that failed: the user only needs to hear how the
 * latest try ended.
 */
function noteUnheard(wallet: MasterWallet, request: string, payment: Ended): void {
  forgetFailed(wallet, request)
  const isOver = (one: Ended) => one.txid === payment.txid || isOld(one)
  if (ended.all().some(isOver)) ended.drop(isOver)
  ended.add(payment.isOut ? payment : { ...payment, asked: nameOf(wallet, request) })
}

/** Drops the notes of earlier tries that failed. */
function forgetFailed(wallet: MasterWallet, request: string): void {
  if (ended.all().every(({ isOut }) => isOut)) return
  const asked = nameOf(wallet, request)
  ended.drop((one) => !one.isOut && one.asked === asked)
}

/**
 * Payments that went out, by txid, until the user has had time to read so on the screen. Calling a payment's function
 * stops the wait.
 */
const unread = new Map<string, () => void>()

/** Keeps the note of a payment until the user has had time to read on the screen that it went out. */
function waitTillRead(txid: string): void {
  unread.get(txid)?.()
  const strike = () => {
    unread.delete(txid)
    ended.drop((one) => one.txid === txid)
  }
  unread.set(txid, onceRead(strike))
}

/**
 * Call this when a payment has ended. The next start tells the user how it ended if they are locking the wallet now. It
 * also tells them if money went out and they had no time to read so on the screen: the phone may end an app that is in
 * the background.
 */
export function noteEnded(wallet: MasterWallet, request: string, payment: Ended): void {
  // Only a payment that went out and sent money can be paid twice by mistake. A failed one may be made again, and a
  // post costs only its fee.
  const mayBePaidTwice = payment.isOut && payment.sent > 0
  if (!wallet.locking && !mayBePaidTwice) return
  noteUnheard(wallet, request, payment)
  if (!wallet.locking) waitTillRead(payment.txid)
}

/** A note for a payment whose txid is not known here. */
function unsigned(wallet: MasterWallet, sent: number, isOut: boolean): Ended {
  const at = now()
  const [address = ''] = wallet.allAddresses()
  return { txid: `${isOut ? 'paid' : 'none'} ${at}`, at, sent, address, isOut }
}

/**
 * Call this first when the user locks the wallet. If they have not read by now that a payment went out, they are told
 * at the next start.
 */
export function beginLocking(wallet: MasterWallet): void {
  wallet.locking = true
  for (const stopWaiting of unread.values()) stopWaiting()
  unread.clear()
}

/** Pays. If nothing went out and the user has locked the wallet in the meantime, the next start tells them so. */
export async function payOrTell<Result>(
  wallet: MasterWallet,
  request: object,
  sent: number,
  pay: () => Promise<Result>,
): Promise<Result> {
  try {
    const paid = await pay()
    forgetFailed(wallet, JSON.stringify(request))
    return paid
  } catch (error) {
    // Don't say that nothing was paid if an earlier try may be out.
    const isFirst = openFor(wallet, request).length === 0
    if (isFirst && isUnpaid(error) && !unsureTxidOf(error))
      noteEnded(wallet, JSON.stringify(request), unsigned(wallet, sent, false))
    throw error
  }
}

/** Like `payOrTell`, for a payment whose payee must also be told of it after the miners have taken it. */
export async function payPerson<Result>(
  wallet: MasterWallet,
  request: object,
  sent: number,
  pay: () => Promise<Result>,
): Promise<Result> {
  const notePaid = () => {
    // If the wallet was locked, no note is needed here. There is already a note for telling the payee, by which the app
    // recognises the payment if the user makes it again.
    if (!wallet.locking) noteEnded(wallet, JSON.stringify(request), unsigned(wallet, sent, true))
  }
  try {
    const paid = await payOrTell(wallet, request, sent, pay)
    notePaid()
    return paid
  } catch (error) {
    if (codeOf(error) === 'payee-untold') notePaid()
    throw error
  }
}

/** The payments of the last day whose end the user may not have heard of, except those that a screen is showing now. */
export const endedBehindLock = (wallet: MasterWallet): EndedPayment[] =>
  ended
    .all()
    .filter((one) => !isOld(one) && !unread.has(one.txid) && wallet.lookupKey(one.address))
    .map(({ txid, at, sent, isOut }) => ({ txid, at, sent, isOut }))
