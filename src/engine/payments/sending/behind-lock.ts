// Payments that ended while their user was locking the wallet or leaving the app. Nobody heard how, and whoever does not know pays
// again: so the wallet says it when it is opened next.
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
  /** Of a coin that it spent, or another one of its wallet: it tells whose payment it was. */
  address: string
  /** Of one that failed: names what was asked for, and by whom. The same wallet may be open anew by then. */
  asked?: string
}

const isEnded = (row: unknown): row is Ended =>
  ['txid', 'address'].every((name) => typeof pick(row, name) === 'string') &&
  ['at', 'sent'].every((name) => typeof pick(row, name) === 'number') &&
  typeof pick(row, 'isOut') === 'boolean'

/** On a full device, too: whoever does not hear of a payment makes it again. */
const ended = storedList('quenrix.wallet.behind-lock.v1', isEnded, writeNote)

const isOld = ({ at }: Ended): boolean => timeSince(at) > OUR_PAYS_MS

const nameOf = ({ sources }: MasterWallet, request: string): string =>
  toHex(sha256(utf8(`${sources[0]?.id} ${request}`)))

/** When a try failed and other coins paid in its place, that is one payment, and only its end is told. */
function noteUnheard(wallet: MasterWallet, request: string, payment: Ended): void {
  forgetFailed(wallet, request)
  const isOver = (one: Ended) => one.txid === payment.txid || isOld(one)
  if (ended.all().some(isOver)) ended.drop(isOver)
  ended.add(payment.isOut ? payment : { ...payment, asked: nameOf(wallet, request) })
}

/** Whoever asked again is told of that payment, and no more of the try before it. */
function forgetFailed(wallet: MasterWallet, request: string): void {
  if (ended.all().every(({ isOut }) => isOut)) return
  const asked = nameOf(wallet, request)
  ended.drop((one) => !one.isOut && one.asked === asked)
}

/** What went out in this run and may not have been read yet, by txid. Each function ends the waiting for that. */
const unread = new Map<string, () => void>()

/** Keeps the note of a payment until somebody has read on the screen that it went out. */
function waitTillRead(txid: string): void {
  unread.get(txid)?.()
  const strike = () => {
    unread.delete(txid)
    ended.drop((one) => one.txid === txid)
  }
  unread.set(txid, onceRead(strike))
}

/**
 * To be called when a payment has ended. Whoever is locking the wallet at that moment hears of it at the next start, and so does who
 * never saw that it went out: the phone may end the app as soon as it is in the background.
 */
export function noteEnded(wallet: MasterWallet, request: string, payment: Ended): void {
  // What failed is asked for again, rightly; and a post costs its fee alone: nobody is paid twice with it.
  const mayBePaidTwice = payment.isOut && payment.sent > 0
  if (!wallet.locking && !mayBePaidTwice) return
  noteUnheard(wallet, request, payment)
  if (!wallet.locking) waitTillRead(payment.txid)
}

/** For one that has no transaction to name it by. */
function unsigned(wallet: MasterWallet, sent: number, isOut: boolean): Ended {
  const at = now()
  const [address = ''] = wallet.allAddresses()
  return { txid: `${isOut ? 'paid' : 'none'} ${at}`, at, sent, address, isOut }
}

/** To be called first when the user locks the wallet: what they have not read by now they read at the next start. */
export function beginLocking(wallet: MasterWallet): void {
  wallet.locking = true
  for (const stopWaiting of unread.values()) stopWaiting()
  unread.clear()
}

/** Pays. When it fails before it is signed, and its user has locked the wallet meanwhile, the next start tells of that, too. */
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
    // One that was sent before may be out: nobody may say that nothing was paid.
    const isFirst = openFor(wallet, request).length === 0
    if (isFirst && isUnpaid(error) && !unsureTxidOf(error))
      noteEnded(wallet, JSON.stringify(request), unsigned(wallet, sent, false))
    throw error
  }
}

/** The same for a payment that does not end with the miners: its payee must be told. */
export async function payPerson<Result>(
  wallet: MasterWallet,
  request: object,
  sent: number,
  pay: () => Promise<Result>,
): Promise<Result> {
  const notePaid = () => {
    // Behind a lock its own note knows it again.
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

/** Those of this wallet, of the last day; the screens are just telling of the others. */
export const endedBehindLock = (wallet: MasterWallet): EndedPayment[] =>
  ended
    .all()
    .filter((one) => !isOld(one) && !unread.has(one.txid) && wallet.lookupKey(one.address))
    .map(({ txid, at, sent, isOut }) => ({ txid, at, sent, isOut }))
