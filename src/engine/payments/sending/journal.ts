// The journal of the wallet's payments. Each has one record, from before the miners hear of it until its outcome is
// known and saved in the wallet file. The engine's README lists the states that a payment can have, and what ends each.
import { Transaction } from '@bsv/sdk'
import { toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { MISFIT, number, record, text } from '#common/shape.ts'
import { dropLarge, keepLarge, largeNote } from '#common/storage/large-notes.ts'
import { keepRoom, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { CutShortPayment, UnsurePayment } from '#common/types/wallet.ts'
import type { UnsureRow, WalletSnapshot } from '#common/types/wallet-file.ts'
import { listOf, rowsOf, Unsure } from '../../contents/saved-rows.ts'
import { liesAt } from '../../holdings/lists.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import {
  LEAVING_MAX_BYTES,
  NOTED_MAX_BYTES,
  OUR_PAYS_MS,
  OUR_PAYS_OPEN_MS,
  UNSURE_MAX,
  UNSURE_SAVED_MAX_BYTES,
} from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { JournalEntry, NotedPayment } from '../../records.ts'
import { inShort, payeeOf } from './in-short.ts'
import { paysFor } from './pays-for.ts'

/** How many characters of a request to hash at a time. */
const PART = 1_000_000

/** `isHeard`: nobody knows whether the payment went out, and its user has heard so. */
type WholeNote = UnsureRow & { isHeard?: boolean }

/**
 * What the browser's store holds of a note that is too large for it. The whole note is in a database
 * (`large-notes.ts`).
 */
interface ShortNote extends CutShortPayment, Pick<WholeNote, 'spent' | 'payee' | 'isHeard' | 'seen'> {
  /** The address of a coin that the payment spends. */
  address: string
  /** What `nameOf` returns for the payment. */
  name: string
}
type Note = WholeNote | ShortNote

const isWhole = (note: Note): note is WholeNote => 'tx' in note

const Short = record({ txid: text, address: text, at: number, sent: number })

/**
 * Whether a row says all that the wallet must know of a payment. One that could not be read would keep the user from
 * opening any wallet.
 */
const isNote = (row: unknown): row is Note => (pick(row, 'tx') === undefined ? Short : Unsure)(row) !== MISFIT

/**
 * Notes of payments that may have gone out, and of those that are not in the wallet file yet: writing that file takes a
 * second. A note is stored at once, and not encrypted: it holds no keys.
 */
const notes = storedList('quenrix.wallet.leaving.v1', isNote, writeNote)

/**
 * Returns null if there is only a short note: the payment may be very large, or the browser's database may not work.
 */
function wholeOf(note: Note): WholeNote | null {
  if (isWhole(note)) return note
  const { txid, at, spent, payee, isHeard, seen } = note
  const row = largeNote(txid)
  return isNote(row) && isWhole(row) ? { ...row, at, spent, payee, isHeard, seen } : null
}

/** The open payments as rows for the wallet file, except very large ones. */
export const unsureRows = (wallet: MasterWallet): UnsureRow[] =>
  openPayments(wallet)
    .filter(({ tx }) => tx.toUint8Array().length <= UNSURE_SAVED_MAX_BYTES)
    .map(rowOf)

const rowOf = ({ tx, request, at, selection, change, seen }: NotedPayment): UnsureRow => ({
  txid: tx.id('hex'),
  request,
  at,
  selection,
  change,
  seen,
  tx: tx.toHexEF(),
})

/** Returns null for a row that cannot be read, from a damaged file. */
function readRow({ tx, ...payment }: UnsureRow): NotedPayment | null {
  try {
    return { ...payment, tx: Transaction.fromHexEF(tx) }
  } catch {
    return null
  }
}

/** Whether a note has expired. Notes last for weeks, because the next start needs them and may come late. */
const isOld = ({ at }: Note): boolean => now() - at >= OUR_PAYS_OPEN_MS

/**
 * Whether a user who asks for this payment again means the same one. After a day, they mean a second payment. Even
 * then, the record stays: a new payment made of the same coins could be the very same transaction.
 */
const isMeant = ({ at }: Pick<NotedPayment, 'at'>): boolean => now() - at < OUR_PAYS_MS

/**
 * Writes signed payments down before the miners hear of them, as many as there is room for. Call the returned function
 * when this try is over.
 */
export function writeDown({ journal }: MasterWallet, payments: readonly NotedPayment[]): () => void {
  const txids = payments.map(({ tx }) => tx.id('hex'))
  for (const [place, payment] of payments.entries()) {
    const txid = txids[place] ?? ''
    const before = journal.get(txid)
    journal.set(txid, { ...payment, state: before?.state ?? 'leaving' })
    // Also change the time in the stored note, in case the app ends before this try is over.
    if (before && before.at !== payment.at)
      notes.revise((note) => (note.txid === txid ? { ...note, at: payment.at, isHeard: false } : note))
  }
  addNotes(payments)
  return () => {
    for (const txid of txids) if (journal.get(txid)?.state === 'leaving') journal.delete(txid)
  }
}

function addNotes(payments: readonly NotedPayment[]): void {
  const noted = new Set(notes.all().map(({ txid }) => txid))
  const fresh = new Map<Note, NotedPayment>()
  let room = LEAVING_MAX_BYTES
  for (const payment of payments) {
    const size = payment.tx.toUint8Array().length
    if (noted.has(payment.tx.id('hex'))) continue
    if (size > LEAVING_MAX_BYTES) fresh.set(shortNoteOf(payment), payment)
    else if (size <= room) {
      room -= size
      fresh.set(rowOf(payment), payment)
    }
  }
  if (fresh.size === 0 || notes.add(...fresh.keys())) return
  // A full device may still have room for short notes.
  notes.revise((note) => {
    const payment = fresh.get(note)
    return payment ? shortNoteOf(payment) : note
  })
}

/** Puts the whole note into the database, and returns the short one. */
function shortNoteOf(payment: NotedPayment): ShortNote {
  const short = inShort(payment)
  if (payment.tx.toUint8Array().length <= NOTED_MAX_BYTES) keepLarge(short.txid, rowOf(payment))
  return { ...short, name: nameOf(payment) }
}

/**
 * Returns a short name for what was asked for; an empty one if nobody noted that. The request may hold a file of 99 MB:
 * hashing it in parts saves memory.
 */
function nameOf({ request }: NotedPayment): string {
  let name = ''
  for (let at = 0; at < request.length; at += PART) name = toHex(sha256(utf8(name + request.slice(at, at + PART))))
  return name
}

function dropNotes(isOver: (note: Note) => boolean): void {
  if (notes.all().some(isOver)) notes.drop(isOver)
  // The app may have ended before it had removed an earlier large note.
  const left = new Set(notes.all().map(({ txid }) => txid))
  dropLarge((txid) => left.has(txid))
}

/**
 * Notes that the miners took these payments and that the wallet has booked them. The notes stay until the wallet file
 * has the payments, too: the user hears that they are paid before that file is written.
 */
export function noteTaken({ journal, contents }: MasterWallet, payments: readonly NotedPayment[]): void {
  if (payments.length === 0) return
  // Write missing notes again: an open payment may lose its note once the wallet file has the payment.
  addNotes(payments)
  const spent = new Map(payments.map(({ tx }) => [tx.id('hex'), spentOutpoints(tx)[0]]))
  notes.revise((note) => {
    if (!spent.has(note.txid)) return note
    const payee = listOf(contents.payees).find((one) => pick(one, 'txid') === note.txid)
    return { ...note, spent: spent.get(note.txid), payee }
  })
  for (const txid of spent.keys()) journal.delete(txid)
}

/** Keeps a payment when nobody knows whether it went out. */
export function noteOpen(wallet: MasterWallet, payment: NotedPayment): void {
  const { journal, locking } = wallet
  const txid = payment.tx.id('hex')
  journal.set(txid, { ...payment, state: locking ? 'cut short' : 'open' })
  const open = openPayments(wallet)
  for (const [place, { tx, at }] of open.entries())
    if (now() - at > OUR_PAYS_OPEN_MS || place < open.length - UNSURE_MAX) journal.delete(tx.id('hex'))
}

/**
 * Forgets payments that will never go out or no longer matter. Records and notes with another time (`at`) stay: they
 * belong to another try of the same payment, made after a lock, which may still go out.
 */
export function strike({ journal }: MasterWallet, payments: readonly NotedPayment[]): void {
  const isOver = ({ tx, at }: NotedPayment) => (journal.get(tx.id('hex'))?.at ?? at) === at
  const over = new Map(payments.filter(isOver).map(({ tx, at }) => [tx.id('hex'), at]))
  for (const txid of over.keys()) journal.delete(txid)
  dropNotes((note) => over.get(note.txid) === note.at || isOld(note))
}

/** Drops the note of a payment that the miners took and then lost, so that no later start books it. */
export const strikeUndone = (txid: string): void => dropNotes((note) => note.spent !== undefined && note.txid === txid)

/**
 * Returns a function that tells whether a wallet file with this chain state contains a payment that the miners took.
 */
function savedIn(snapshot: WalletSnapshot | undefined): (note: Note) => boolean {
  const spent = new Set([
    ...rowsOf(snapshot?.spentByUs, 'text').map(([outpoint]) => outpoint),
    ...rowsOf(snapshot?.ourPays, 'text', 'number', 'list').flatMap(([, , inputs]) => inputs.map(String)),
  ])
  return (note) => note.spent !== undefined && spent.has(note.spent)
}

/**
 * Drops the notes that are not needed any more once a wallet file has this chain state. Call this when that file is on
 * the device.
 */
export function strikeSaved(wallet: MasterWallet, snapshot: WalletSnapshot): void {
  strikePast(wallet, snapshot)
  const isSaved = savedIn(snapshot)
  const isInFile = openIn(snapshot, wallet)
  const inDoubt = notesInDoubt(wallet, isInFile)
  dropNotes((note) => isSaved(note) || isOld(note) || (isInFile(note) && !inDoubt.has(note.txid)))
  // The user has heard that these payments may have gone out, and must not hear at the next start that the app was
  // closed.
  const isNews = (note: Note) => !note.isHeard && inDoubt.has(note.txid)
  if (notes.all().some(isNews)) notes.revise((note) => (isNews(note) ? { ...note, isHeard: true } : note))
  keepRoom()
}

/**
 * Forgets open payments that no longer matter: a user who asks for one again means a new payment, and that can't be the
 * same transaction, because the coins are spent.
 */
function strikePast(wallet: MasterWallet, { utxos }: WalletSnapshot): void {
  const past = openPayments(wallet).filter(
    (payment) => !isMeant(payment) && !utxos.some(liesAt(new Set(spentOutpoints(payment.tx)))),
  )
  if (past.length > 0) strike(wallet, past)
}

/** Returns a function that tells whether a wallet file with this chain state has an open payment as it is now. */
function openIn({ unsure }: WalletSnapshot, { journal }: MasterWallet): (note: Note) => boolean {
  const rows = new Map(unsure?.map((row) => [row.txid, row]))
  return (note) => {
    const state = journal.get(note.txid)?.state
    // The payment was sent again and taken while that file was being written, so the file does not say so yet.
    if (state === undefined && note.spent !== undefined) return false
    const row = rows.get(note.txid)
    // The file may be older than the moment when the payment was found on the chain.
    if (state === 'seen') return row?.seen === true
    return row !== undefined && state !== 'cut short'
  }
}

/**
 * The txids of open payments whose notes stay for a day, as many as there is room for, although the wallet file has the
 * payments. Users who start over may be left without the file, and would pay again.
 */
function notesInDoubt({ journal }: MasterWallet, isInFile: (note: Note) => boolean): Set<string> {
  const inDoubt = new Set<string>()
  let room = LEAVING_MAX_BYTES
  for (const note of notes.all()) {
    if (!isMeant(note) || !isInFile(note) || journal.get(note.txid)?.state !== 'open') continue
    if (isWhole(note)) room -= note.tx.length / 2
    if (room >= 0) inDoubt.add(note.txid)
  }
  return inDoubt
}

/**
 * Marks payments that were cut short but are on the chain by now. The history shows them, so no start tells of them
 * after the next save. Their notes stay until then: if the app ended before, nothing else would recognise these
 * payments.
 */
export async function noteSeen(wallet: MasterWallet): Promise<void> {
  for (const [txid, payment] of wallet.journal)
    if (payment.state === 'cut short' && (await wallet.networkHas(txid, 'later'))) {
      payment.state = 'seen'
      payment.seen = true
      // The wallet file never has very large payments. Each start would ask for them again, and get the whole file.
      notes.revise((note) => (note.txid === txid && !isWhole(note) ? { ...note, seen: true } : note))
      wallet.snapshot()
    }
}

/** The notes of a wallet's own payments. */
function notesOf(wallet: MasterWallet): WholeNote[] {
  const ids = new Set(wallet.sources.map(({ id }) => id))
  // The wallet's id is enough, because the file may still lack the key of an address that was only just found.
  const isOwn = ({ selection }: WholeNote) =>
    selection.chosen.every(({ sourceId, address }) => ids.has(sourceId) || wallet.lookupKey(address))
  return notes
    .all()
    .flatMap((note) => wholeOf(note) ?? [])
    .filter((note) => !isOld(note) && isOwn(note))
}

/**
 * Restores the open payments from the wallet file, and what the app was sending when it ended. Rows that cannot be read
 * are left out.
 */
export function restoreUnsure(wallet: MasterWallet, rows: readonly UnsureRow[]): void {
  for (const payment of rows.flatMap((row) => readRow(row) ?? []))
    wallet.journal.set(payment.tx.id('hex'), { ...payment, state: 'open' })
  restoreCutShort(wallet)
}

/**
 * Restores what the app was sending when it ended. What this wallet is sending right now does not count as cut short.
 */
export function restoreCutShort(wallet: MasterWallet): void {
  for (const note of notesOf(wallet)) {
    const payment = note.spent === undefined && readRow(note)
    if (!payment) continue
    const txid = payment.tx.id('hex')
    const known = wallet.journal.get(txid)
    // A note with another time is from another try of the very same payment, made after a lock.
    if (known && (known.state !== 'open' || note.isHeard) && known.at === payment.at) continue
    const isNews = isMeant(payment) && !note.isHeard && !note.seen
    wallet.journal.set(txid, { ...payment, state: isNews ? 'cut short' : 'open' })
  }
}

/**
 * Payments that the miners took, but that were not in the wallet file yet when the app ended. Usually oldest first: a
 * later one may have spent an earlier one's change.
 */
export function takenUnsaved(wallet: MasterWallet): NotedPayment[] {
  const isSaved = savedIn(wallet.contents.snapshot)
  const left = notesOf(wallet).filter((note) => note.spent !== undefined && !isSaved(note))
  return left.flatMap((note) => readRow(note) ?? []).reverse()
}

/** Payments that may have gone out, and those that were cut short but are on the chain by now (`seen`). */
export const openPayments = ({ journal }: MasterWallet): JournalEntry[] =>
  [...journal.values()].filter(({ state }) => state !== 'leaving')

/** The open payments that this request asks for again. */
export const openFor = (wallet: MasterWallet, request: object): JournalEntry[] => {
  const text = JSON.stringify(request)
  return openPayments(wallet).filter(
    (payment) => payment.request === text && isMeant(payment) && paysFor(payment.tx, request),
  )
}

/** Large payments that the journal does not have, because their whole notes are lost, or were read too late. */
const shortLeft = (wallet: MasterWallet): ShortNote[] =>
  notes
    .all()
    .filter((note): note is ShortNote => !isWhole(note))
    .filter((note) => isMeant(note) && wallet.lookupKey(note.address))
    .filter(({ txid }) => !wallet.journal.has(txid) && !wallet.ourPays.has(txid))

/** The same payment, if it was cut short and can't be sent again because its whole note is missing. */
export function shortBefore(wallet: MasterWallet, payment: NotedPayment): CutShortPayment | undefined {
  const left = shortLeft(wallet).filter(({ spent }) => spent === undefined)
  const name = left.length > 0 && nameOf(payment)
  return name ? left.find((note) => note.name === name) : undefined
}

export const forgetShort = ({ txid }: CutShortPayment): void => dropNotes((note) => note.txid === txid)

/**
 * For the screens: payments that were cut short. If the app was closed in the middle of a payment, the user must look
 * before paying again.
 */
export const cutShortPayments = (wallet: MasterWallet): CutShortPayment[] =>
  [
    ...openPayments(wallet).flatMap((payment) => (payment.state === 'open' ? [] : inShort(payment))),
    ...shortLeft(wallet),
  ].map(({ txid, at, sent }) => ({ txid, at, sent }))

/**
 * For the screens: payments that may have gone out. With the satoshis of each, a screen recognises the same payment
 * even if its amount is entered in dollars and the price has changed.
 */
export const unsurePayments = (wallet: MasterWallet): UnsurePayment[] =>
  openPayments(wallet).flatMap((payment) => {
    if (!isMeant(payment)) return []
    const to = payeeOf(payment)
    const { txid, sent } = inShort(payment)
    const isCounted = !wallet.utxos.some(liesAt(new Set(spentOutpoints(payment.tx))))
    return { txid, sent, ...(to && { to }), ...(isCounted && { isCounted }) }
  })
