// Sends that may have gone out although nobody said so: every way to the miners failed, or the phone ended the app in the
// middle. Sent again as it was, each goes out as the same transaction: so it never pays twice.
import { Transaction } from '@bsv/sdk'
import { outpointOf } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import type { PrepareOptions } from '#chain/wallet.ts'
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import { codeOf, contestIn, Failure, isUnpaid } from '#common/errors.ts'
import { wasStopped } from '#common/files/upload.ts'
import { parseJson, pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { Coin, CutShortPayment, UnsurePayment } from '#common/types/wallet.ts'
import type { UnsureRow, WalletSnapshot } from '#common/types/wallet-file.ts'
import { rowsOf } from '../../contents/saved-rows.ts'
import { liesAt, saveLists } from '../../holdings/lists.ts'
import { reserve } from '../../holdings/reserve.ts'
import { spend, spentOutpoints } from '../../holdings/spend.ts'
import {
  LEAVING_MAX_BYTES,
  OUR_PAYS_MS,
  OUR_PAYS_OPEN_MS,
  UNSURE_MAX,
  UNSURE_SAVED_MAX_BYTES,
  UNSURE_SEND_MS,
} from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { UnsureSend } from '../../records.ts'
import { isRuledOut, refuseAfterAll } from '../following/after-all.ts'
import { MAY_BE_OUT } from '../following/broadcast.ts'
import { dropOldest } from '../following/drop-oldest.ts'
import { noteBehindLock, noteOut } from './behind-lock.ts'
import { listChange } from './change.ts'
import {
  fileIn,
  largeLeft,
  noteLarge,
  noteLargeTaken,
  notTheSameFile,
  strikeLarge,
  strikeLargeSaved,
  takeLarge,
} from './too-large.ts'

const STOPPED = 'You stopped it on its way. It may have gone out all the same.'

const isRow = (row: unknown): row is UnsureRow =>
  ['tx', 'request'].every((name) => typeof pick(row, name) === 'string') &&
  typeof pick(row, 'at') === 'number' &&
  Array.isArray(pick(row, 'selection', 'chosen'))

/**
 * Sends under way, for the next start. The wallet file takes a second to write; this is there at once, and holds nothing that
 * the payment does not make public.
 */
const leaving = storedList('quenrix.wallet.leaving.v1', isRow)

/** One that the miners took is booked at the next start, which may be weeks later. */
const isOld = ({ at, spent }: UnsureRow): boolean =>
  now() - at >= (spent === undefined ? OUR_PAYS_MS : OUR_PAYS_OPEN_MS)

/**
 * Writes signed payments down before the miners hear of them, as many as there is room for. The returned function is to be called
 * when this wallet knows how they ended.
 */
export function writeDown({ leavingNow }: MasterWallet, payments: readonly UnsureSend[]): () => void {
  for (const payment of payments) {
    leavingNow.set(payment.tx.id('hex'), payment.at)
    if (payment.tx.toUint8Array().length > LEAVING_MAX_BYTES)
      noteLarge({ ...shortOf(payment), file: fileIn(payment.tx) })
  }
  const rows = rowsInRoom(payments)
  if (rows.length > 0) leaving.add(...rows)
  return () => {
    for (const { tx } of payments) leavingNow.delete(tx.id('hex'))
  }
}

function rowsInRoom(payments: readonly UnsureSend[]): UnsureRow[] {
  let room = LEAVING_MAX_BYTES
  return payments.flatMap((payment) => {
    const size = payment.tx.toUint8Array().length
    if (size > room) return []
    room -= size
    return rowOf(payment)
  })
}

/** What is told of a payment, and an address that says whose it is. */
const shortOf = (payment: UnsureSend) => ({
  txid: payment.tx.id('hex'),
  at: payment.at,
  sent: sentBy(payment),
  address: payment.selection.chosen[0]?.address ?? '',
})

/**
 * The miners took them, and the wallet has booked them. Until the wallet file says so, too, the device does: the user hears before
 * that they are paid. Not all were written down: one that is sent again may stand in the wallet file alone, as open.
 */
export function noteTaken(payments: readonly UnsureSend[]): void {
  if (payments.length === 0) return
  noteLargeTaken(new Map(payments.map(({ tx }) => [tx.id('hex'), spentOutpoints(tx)[0]])))
  const spent = new Map(payments.map(({ tx }) => [tx.toHexEF(), spentOutpoints(tx)[0]]))
  const marked = (row: UnsureRow): UnsureRow => ({ ...row, spent: spent.get(row.tx) ?? row.spent })
  leaving.revise(marked)
  const noted = new Set(leaving.all().map(({ tx }) => tx))
  const others = rowsInRoom(payments).filter(({ tx }) => !noted.has(tx))
  if (others.length > 0) leaving.add(...others.map(marked))
}

/** Whether a wallet file with this chain state tells of a payment that the miners took. */
function savedIn(snapshot: WalletSnapshot | undefined): (note: { spent?: string }) => boolean {
  const spent = new Set([
    ...rowsOf(snapshot?.spentByUs, 'text').map(([outpoint]) => outpoint),
    ...rowsOf(snapshot?.ourPays, 'text', 'number', 'list').flatMap(([, , inputs]) => inputs.map(String)),
  ])
  return (note) => note.spent !== undefined && spent.has(note.spent)
}

/** To be called when a wallet file with this chain state is on the device. */
export function strikeSaved({ cutShort, cutShortSeen, unsureSends }: MasterWallet, snapshot: WalletSnapshot): void {
  const isSaved = savedIn(snapshot)
  strikeLargeSaved(isSaved)
  const untold = [...cutShort].filter((txid) => !cutShortSeen.has(txid))
  const isCutShort = new Set(untold.map((txid) => unsureSends.get(txid)?.tx.toHexEF()))
  // Whoever heard that it may have gone out is not to hear at the next start that the app was closed.
  const isTold = new Set(snapshot.unsure?.map(({ tx }) => tx).filter((tx) => !isCutShort.has(tx)))
  const isOver = (row: UnsureRow) => isSaved(row) || isOld(row) || isTold.has(row.tx)
  if (leaving.all().some(isOver)) leaving.drop(isOver)
}

/** Books what the miners took when the app ended before the wallet file was written. */
export function bookTaken(wallet: MasterWallet): void {
  const isSaved = savedIn(wallet.contents.snapshot)
  const left = leftOf(wallet).filter((row) => row.spent !== undefined && !isSaved(row))
  // The oldest first: a later one may have spent its change.
  for (const row of left.reverse()) {
    const payment = readRow(row)
    if (!payment) continue
    wallet.unsureSends.delete(payment.tx.id('hex'))
    bookSent(wallet, payment)
  }
}

function bookSent(wallet: MasterWallet, { tx, change, request }: UnsureSend): void {
  wallet.noteSpent(tx)
  spend(wallet, tx)
  if (!change) wallet.noteSent(tx)
  // Behind what a plain send pays comes its change.
  else wallet.registerChange(tx, change.address, change.from ?? 1)
  if (change?.cushion !== undefined) listChange(wallet, tx, change.address, [change.cushion])
  // What only moved to another wallet of the app stays in sight.
  const to = addressIn(request)
  if (to) listChange(wallet, tx, to, [0])
}

/** Whom a plain send pays. */
function addressIn(request: string): string | undefined {
  const to = pick(parseJson(request), 'to')
  return typeof to === 'string' ? to.trim() : undefined
}

/**
 * Asks what became of the payments without an answer that spend some of these coins, and books those that went out: asked for again,
 * they are still the same payment. Gives the coins that are gone, and those of which nobody can say. A network that was silent a
 * moment ago (`isSilent`) is not asked.
 */
export async function askWhatSpends(
  wallet: MasterWallet,
  coins: readonly Coin[],
  isSilent = false,
): Promise<{ gone: string[]; unknown: string[] }> {
  const asked = new Set(coins.map(outpointOf))
  await refuseAfterAll(wallet, asked)
  const found = { gone: [] as string[], unknown: [] as string[] }
  const open = [...wallet.unsureSends].flatMap(([txid, payment]) => {
    const spends = spentOutpoints(payment.tx)
    return spends.some((outpoint) => asked.has(outpoint)) ? [{ txid, payment, spends }] : []
  })
  const answers = await Promise.all(open.map(({ txid }) => (isSilent ? null : wallet.networkHas(txid, 'now'))))
  for (const [place, { payment, spends }] of open.entries()) {
    const isOut = answers[place]
    if (isOut) bookSent(wallet, payment)
    if (isOut !== false) found[isOut ? 'gone' : 'unknown'].push(...spends.filter((outpoint) => asked.has(outpoint)))
  }
  if (found.gone.length > 0) saveLists(wallet)
  return found
}

/** Their end is known, and so is that of payments a day old. */
export function strike(payments: readonly UnsureSend[]): void {
  strikeLarge(new Set(payments.map(({ tx }) => tx.id('hex'))))
  const texts = new Set(payments.map(({ tx }) => tx.toHexEF()))
  leaving.drop((row) => texts.has(row.tx) || isOld(row))
}

/**
 * Those cut short that the chain has by now stand in the history: no later start tells of them. Their notes go with the next save:
 * if the app ended before it, nothing else would know them again.
 */
export async function noteSeen(wallet: MasterWallet): Promise<void> {
  for (const txid of wallet.cutShort)
    if (!wallet.cutShortSeen.has(txid) && (await wallet.networkHas(txid, 'later'))) wallet.cutShortSeen.add(txid)
}

/** The miners took it and lost it: no later start is to book it. */
export function strikeUndone(txid: string): void {
  strikeLarge(new Set([txid]))
  const isUndone = (row: UnsureRow) => row.spent !== undefined && readRow(row)?.tx.id('hex') === txid
  if (leaving.all().some(isUndone)) leaving.drop(isUndone)
}

/** Whoever is locking the wallet hears at the next start how a payment ended. */
function tellBehindLock(wallet: MasterWallet, payment: UnsureSend, isOut: boolean): void {
  const ended = { ...shortOf(payment), isOut }
  if (isOut) noteOut(wallet, payment.request, ended)
  else if (wallet.locking) noteBehindLock(wallet, payment.request, ended)
}

/** Writes a signed send down, and hands it over with `deliver`. */
export async function handOverOnce<Result>(
  wallet: MasterWallet,
  payment: UnsureSend,
  deliver: () => Promise<Result>,
): Promise<Result> {
  await notTheSameFile(wallet, payment.tx)
  const end = writeDown(wallet, [payment])
  try {
    const result = await deliver()
    noteTaken([payment])
    wallet.unsureSends.delete(payment.tx.id('hex'))
    tellBehindLock(wallet, payment, true)
    return result
  } catch (error) {
    // Nobody hears it now: the next start tells of it, as of one that the end of the app cut short.
    if (wallet.locking && !isUnpaid(error)) wallet.cutShort.add(payment.tx.id('hex'))
    if (codeOf(error) === 'outcome-unknown') throw mayBeOut(wallet, payment, error)
    if (isUnpaid(error)) {
      strike([payment])
      tellBehindLock(wallet, payment, false)
    }
    throw error
  } finally {
    end()
  }
}

/** Keeps a payment of which nobody knows whether it went out, and gives what the user is told. */
export function mayBeOut(wallet: MasterWallet, payment: UnsureSend, cause: unknown): Failure {
  wallet.unsureSends.set(payment.tx.id('hex'), payment)
  dropOldest(wallet.unsureSends, UNSURE_MAX, now() - OUR_PAYS_MS)
  saveLists(wallet)
  return new Failure(
    'outcome-unknown',
    // What the routes said would read as a refusal: it stays in the cause.
    contestIn(cause) ?? `${wasStopped(cause) ? STOPPED : MAY_BE_OUT} ${adviceFor(payment)}`,
    { cause },
  )
}

/** Scripts are often made anew for each try (the time in a record, the tokens spent): then it would be another payment. */
const adviceFor = ({ change }: UnsureSend): string =>
  change?.from === undefined
    ? 'Send it again as it is: it will not be paid twice.'
    : 'Look at your activity before you pay again.'

/** It went out, or never will. */
function settleUnsure(wallet: MasterWallet, payment: UnsureSend, note = strike): void {
  note([payment])
  wallet.unsureSends.delete(payment.tx.id('hex'))
  wallet.snapshot()
}

/** The same send, when it may have gone out before and no other payment has used its coins. */
export function unsureBefore(
  wallet: MasterWallet,
  request: object,
  besides: ReadonlySet<UnsureSend> = new Set(),
): UnsureSend | null {
  if (wallet.unsureSends.size === 0) return null
  const text = JSON.stringify(request)
  const spent = wallet.spentLatelyOutpoints()
  const isOpen = ({ tx }: UnsureSend) =>
    wallet.ourPays.has(tx.id('hex')) || !spentOutpoints(tx).some((outpoint) => spent.has(outpoint))
  const isSame = (payment: UnsureSend) => payment.request === text && !besides.has(payment) && isOpen(payment)
  // An older one may have lost its coins to another payment: the newest stands in for it.
  return [...wallet.unsureSends.values()].findLast(isSame) ?? null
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
export async function neverWent(wallet: MasterWallet, { tx, at }: Pick<UnsureSend, 'tx' | 'at'>): Promise<boolean> {
  const txid = tx.id('hex')
  if (timeSince(at) > UNSURE_SEND_MS && (await wallet.networkHas(txid, 'now')) === false) return true
  return isRuledOut(wallet, txid, spentOutpoints(tx), 'now')
}

/** Hands over the very transaction of before with `deliver`: however often it is sent, it pays once. */
export async function sendAgain<Result>(
  wallet: MasterWallet,
  before: UnsureSend,
  deliver: () => Promise<Result>,
): Promise<Result> {
  const txid = before.tx.id('hex')
  if (timeSince(before.at) > UNSURE_SEND_MS && (await wallet.networkHas(txid, 'now'))) {
    // So much later the user may well mean a second payment: made of the same coins, it would be this one again.
    const isNews = wallet.utxos.some(liesAt(new Set(spentOutpoints(before.tx))))
    if (isNews) bookSent(wallet, before)
    else if (!wallet.ourPays.has(txid)) {
      // Only a read of the chain knows of it: the miners may lose it yet, and somebody must say so.
      wallet.noteSpent(before.tx)
      wallet.noteSent(before.tx)
    }
    settleUnsure(wallet, before, noteTaken)
    tellBehindLock(wallet, before, true)
    throw new Failure(
      'refused',
      `The same payment went out a while ago after all (transaction ${txid.slice(0, 12)}…), so nothing was sent now. ` +
        'Send it again to pay a second time.',
      { txid },
    )
  }
  const release = reserve(wallet, spentOutpoints(before.tx))
  try {
    const result = await deliver()
    settleUnsure(wallet, before, noteTaken)
    tellBehindLock(wallet, before, true)
    return result
  } catch (error) {
    const isOff = codeOf(error) !== 'outcome-unknown' && (await neverWent(wallet, before))
    if (!isOff) throw mayBeOut(wallet, before, error)
    settleUnsure(wallet, before)
    tellBehindLock(wallet, before, false)
    throw error
  } finally {
    release()
  }
}

/** For the wallet file. What carries a large file stays out of it. */
export const unsureRows = ({ unsureSends }: MasterWallet): UnsureRow[] =>
  [...unsureSends.values()].filter(({ tx }) => tx.toUint8Array().length <= UNSURE_SAVED_MAX_BYTES).map(rowOf)

const rowOf = ({ tx, ...payment }: UnsureSend): UnsureRow => ({ ...payment, tx: tx.toHexEF() })

/** The notes of a wallet's own payments of the last day. */
function leftOf(wallet: MasterWallet): UnsureRow[] {
  const ids = new Set(wallet.sources.map(({ id }) => id))
  // The file may not name the key of an address yet that was found a moment before.
  const isOwn = ({ selection }: UnsureRow) =>
    selection.chosen.every(({ sourceId, address }) => ids.has(sourceId) || wallet.lookupKey(address))
  return leaving.all().filter((row) => !isOld(row) && isOwn(row))
}

/** null for one of an older or a damaged file. */
function readRow({ tx, ...payment }: UnsureRow): UnsureSend | null {
  try {
    return { ...payment, tx: Transaction.fromHexEF(tx) }
  } catch {
    return null
  }
}

/** Takes up what the wallet file holds, and what the app was sending when it ended; a row that cannot be read is left out. */
export function takeUnsure(wallet: MasterWallet, rows: readonly UnsureRow[]): void {
  for (const row of rows) takeRow(wallet, row)
  takeCutShort(wallet)
}

/** Takes up what the app was sending when it ended, here or on another phone; what this wallet is sending now is not cut short. */
export function takeCutShort(wallet: MasterWallet): void {
  const open = leftOf(wallet).filter(({ spent }) => spent === undefined)
  wallet.cutShort = new Set(open.flatMap((row) => takeRow(wallet, row) ?? []))
  takeLarge(wallet, savedIn(wallet.contents.snapshot))
}

function takeRow(wallet: MasterWallet, row: UnsureRow): string | null {
  const payment = readRow(row)
  const txid = payment?.tx.id('hex')
  // Another phone may have made the very same one: that note has a time of its own, and stays.
  if (!payment || !txid || wallet.leavingNow.get(txid) === row.at) return null
  wallet.unsureSends.set(txid, payment)
  return txid
}

/** For the screens: who closed the app in the middle of a payment must look before paying again. */
export const cutShortPayments = (wallet: MasterWallet): CutShortPayment[] => [
  ...[...wallet.cutShort].flatMap((txid) => {
    const payment = wallet.unsureSends.get(txid)
    return payment ? [{ txid, at: payment.at, sent: sentBy(payment) }] : []
  }),
  ...largeLeft(wallet).map(({ txid, at, sent }) => ({ txid, at, sent })),
]

/** For the screens: dollars come to other satoshis by the next price, but must mean the same payment. */
export const unsurePayments = ({ unsureSends }: MasterWallet): UnsurePayment[] =>
  [...unsureSends.values()].flatMap((payment) => {
    const to = addressIn(payment.request)
    return to ? [{ to, sent: sentBy(payment) }] : []
  })

/** What does not come back, in satoshis. Of a swap most was in the pool before, and stays there. */
function sentBy({ tx, change, selection }: UnsureSend): number {
  const back = change && toHex(p2pkhScript(change.address))
  const gone = tx.outputs.reduce(
    (sum, { satoshis = 0, lockingScript }) => (lockingScript.toHex() === back ? sum : sum + satoshis),
    0,
  )
  const own = selection.chosen.reduce((sum, { satoshis }) => sum + satoshis, 0)
  return Math.max(0, gone - (selection.total - own))
}
