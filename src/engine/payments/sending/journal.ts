// The journal of the wallet's payments: one record for each, from before the miners hear of it until its end is known and the saved
// wallet file tells of it. Which state a payment has, and what ends it, stands in the engine's README.
import { Transaction } from '@bsv/sdk'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { keepRoom, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { CutShortPayment, UnsurePayment } from '#common/types/wallet.ts'
import type { UnsureRow, WalletSnapshot } from '#common/types/wallet-file.ts'
import { rowsOf } from '../../contents/saved-rows.ts'
import { liesAt } from '../../holdings/lists.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import { LEAVING_MAX_BYTES, OUR_PAYS_MS, OUR_PAYS_OPEN_MS, UNSURE_MAX, UNSURE_SAVED_MAX_BYTES } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { JournalEntry, NotedPayment } from '../../records.ts'
import { inShort, payeeOf } from './in-short.ts'

/** Of a payment that is too large for the device, or for what room it has left: whoever asks for the same again hears what became of it. */
interface NameNote extends CutShortPayment {
  /** As `fileIn` names it. */
  file: string
  /** Of a coin that it spends. */
  address: string
  spent?: string
}

type Note = UnsureRow | NameNote

const isWhole = (note: Note): note is UnsureRow => 'tx' in note
const isName = (note: Note): note is NameNote => !isWhole(note)

const isNote = (row: unknown): row is Note => {
  const has = (type: string, ...names: string[]) => names.every((name) => typeof pick(row, name) === type)
  const isUnsure = has('string', 'tx', 'request') && Array.isArray(pick(row, 'selection', 'chosen'))
  return has('number', 'at') && (isUnsure || (has('string', 'txid', 'file', 'address') && has('number', 'sent')))
}

/**
 * What the wallet file does not tell yet: it takes a second to write. This is there at once, and holds nothing that the payment does not
 * make public.
 */
const notes = storedList('quenrix.wallet.leaving.v1', isNote, writeNote)
/** Where the app used to keep the others' names; another phone may still do so. */
const olderNames = storedList('quenrix.wallet.leaving-large.v1', isNote)

/** The wallet's part of it. What carries a large file stays out of the wallet file. */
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

/** null for one of an older or a damaged file. */
function readRow({ tx, ...payment }: UnsureRow): NotedPayment | null {
  try {
    return { ...payment, tx: Transaction.fromHexEF(tx) }
  } catch {
    return null
  }
}

/** Older notes have none. */
const txidOf = (note: Note): string =>
  (isWhole(note) && note.txid === undefined ? readRow(note)?.tx.id('hex') : note.txid) ?? ''

/** What the miners took, or may have taken, is booked at the next start, which may be weeks later. */
const isOld = (note: Note): boolean => now() - note.at >= (isWhole(note) ? OUR_PAYS_OPEN_MS : OUR_PAYS_MS)

/** A day later nobody means the same payment; but made anew of the same coins it would be that one, if it is out. */
const isMeant = ({ at }: NotedPayment): boolean => now() - at < OUR_PAYS_MS

/**
 * Writes signed payments down before the miners hear of them, as many as there is room for. The returned function is to be called
 * when this wallet knows how they ended.
 */
export function writeDown({ journal }: MasterWallet, payments: readonly NotedPayment[]): () => void {
  const txids = payments.map(({ tx }) => tx.id('hex'))
  for (const [place, payment] of payments.entries()) {
    const txid = txids[place] ?? ''
    const before = journal.get(txid)
    journal.set(txid, { ...payment, state: before?.state ?? 'leaving' })
    // Tried again, it has the time of this try: at the next start as well, should the app end in the middle.
    if (before && before.at !== payment.at)
      notes.revise((note) => (txidOf(note) === txid ? { ...note, at: payment.at } : note))
  }
  keep(payments)
  return () => {
    for (const txid of txids) if (journal.get(txid)?.state === 'leaving') journal.delete(txid)
  }
}

function keep(payments: readonly NotedPayment[]): void {
  const noted = new Set(notes.all().map(txidOf))
  let room = LEAVING_MAX_BYTES
  const fresh = payments.flatMap((payment): Note[] => {
    const size = payment.tx.toUint8Array().length
    if (noted.has(payment.tx.id('hex'))) return []
    if (size > LEAVING_MAX_BYTES) return [nameOf(payment)]
    if (size > room) return []
    room -= size
    return [rowOf(payment)]
  })
  if (fresh.length === 0 || notes.add(...fresh)) return
  // A full device has room for their names. One that keeps nothing at all knows them whole until the app ends.
  const whole = new Map(fresh.map((note) => [txidOf(note), note]))
  const names = new Map(payments.map((payment) => [payment.tx.id('hex'), nameOf(payment)]))
  if (!notes.revise((note) => names.get(txidOf(note)) ?? note)) notes.revise((note) => whole.get(txidOf(note)) ?? note)
}

const nameOf = (payment: NotedPayment): NameNote => ({ ...inShort(payment), file: fileIn(payment.tx) })

/**
 * The miners took them, and the wallet has booked them. Until the wallet file says so, too, the device does: the user hears before
 * that they are paid.
 */
export function noteTaken({ journal }: MasterWallet, payments: readonly NotedPayment[]): void {
  if (payments.length === 0) return
  // One that is sent again may stand in the wallet file alone.
  keep(payments)
  const spent = new Map(payments.map(({ tx }) => [tx.id('hex'), spentOutpoints(tx)[0]]))
  notes.revise((note) => ({ ...note, spent: spent.get(txidOf(note)) ?? note.spent }))
  for (const txid of spent.keys()) journal.delete(txid)
}

/** Keeps one of which nobody knows whether it went out. */
export function noteOpen(wallet: MasterWallet, payment: NotedPayment): void {
  const { journal, locking } = wallet
  const txid = payment.tx.id('hex')
  journal.set(txid, { ...payment, state: locking ? 'cut short' : 'open' })
  const open = openPayments(wallet)
  for (const [place, { tx, at }] of open.entries())
    if (now() - at > OUR_PAYS_OPEN_MS || place < open.length - UNSURE_MAX) journal.delete(tx.id('hex'))
}

/** Forgets payments that never go out. A record with another time is another phone's try of the very same one, which still may. */
export function strike({ journal }: MasterWallet, payments: readonly NotedPayment[]): void {
  const isOver = ({ tx, at }: NotedPayment) => (journal.get(tx.id('hex'))?.at ?? at) === at
  const txids = new Set(payments.filter(isOver).map(({ tx }) => tx.id('hex')))
  for (const txid of txids) journal.delete(txid)
  notes.drop((note) => txids.has(txidOf(note)) || isOld(note))
}

/** The miners took it and lost it: no later start is to book it. */
export function strikeUndone(txid: string): void {
  const isUndone = (note: Note) => note.spent !== undefined && txidOf(note) === txid
  if (notes.all().some(isUndone)) notes.drop(isUndone)
}

/** Whether a wallet file with this chain state tells of a payment that the miners took. */
function savedIn(snapshot: WalletSnapshot | undefined): (note: Note) => boolean {
  const spent = new Set([
    ...rowsOf(snapshot?.spentByUs, 'text').map(([outpoint]) => outpoint),
    ...rowsOf(snapshot?.ourPays, 'text', 'number', 'list').flatMap(([, , inputs]) => inputs.map(String)),
  ])
  return (note) => note.spent !== undefined && spent.has(note.spent)
}

/** To be called when a wallet file with this chain state is on the device. */
export function strikeSaved(wallet: MasterWallet, snapshot: WalletSnapshot): void {
  const { journal } = wallet
  // Nobody means these any more, and none made anew could be one of them: their coins are spent.
  const past = openPayments(wallet).filter(
    (payment) => !isMeant(payment) && !snapshot.utxos.some(liesAt(new Set(spentOutpoints(payment.tx)))),
  )
  if (past.length > 0) strike(wallet, past)
  const isSaved = savedIn(snapshot)
  const rows = new Map(snapshot.unsure?.map((row) => [txidOf(row), row]))
  const isTold = (note: Note) => {
    const txid = txidOf(note)
    const state = journal.get(txid)?.state
    // It was sent again and taken while that file was being written.
    if (state === undefined && note.spent !== undefined) return false
    const row = rows.get(txid)
    // The file may have been written before the chain was seen to have it.
    if (state === 'seen') return row?.seen === true
    // Who heard that it may have gone out is not to hear at the next start that the app was closed.
    return row !== undefined && state !== 'cut short'
  }
  const isOver = (note: Note) => isSaved(note) || isOld(note) || isTold(note)
  if (notes.all().some(isOver)) notes.drop(isOver)
  keepRoom()
}

/**
 * Those cut short that the chain has by now stand in the history: no later start tells of them. Their notes go with the next save:
 * if the app ended before it, nothing else would know them again.
 */
export async function noteSeen(wallet: MasterWallet): Promise<void> {
  for (const [txid, payment] of wallet.journal)
    if (payment.state === 'cut short' && (await wallet.networkHas(txid, 'later'))) {
      Object.assign(payment, { state: 'seen', seen: true })
      wallet.snapshot()
    }
}

/** The notes of a wallet's own payments. */
function notesOf<Kind extends Note>(wallet: MasterWallet, isKind: (note: Note) => note is Kind): Kind[] {
  const ids = new Set(wallet.sources.map(({ id }) => id))
  // The file may not name the key of an address yet that was found a moment before.
  const isOwn = (note: Note) =>
    isWhole(note)
      ? note.selection.chosen.every(({ sourceId, address }) => ids.has(sourceId) || wallet.lookupKey(address))
      : wallet.lookupKey(note.address)
  return notes
    .all()
    .filter(isKind)
    .filter((note) => !isOld(note) && isOwn(note))
}

/** Takes up what the wallet file holds, and what the app was sending when it ended; a row that cannot be read is left out. */
export function takeUnsure(wallet: MasterWallet, rows: readonly UnsureRow[]): void {
  for (const payment of rows.flatMap((row) => readRow(row) ?? []))
    wallet.journal.set(payment.tx.id('hex'), { ...payment, state: 'open' })
  takeCutShort(wallet)
}

/** Takes up what the app was sending when it ended, here or on another phone; what this wallet is sending now is not cut short. */
export function takeCutShort(wallet: MasterWallet): void {
  if (olderNames.all().length > 0 && notes.add(...olderNames.all())) olderNames.drop(() => true)
  for (const note of notesOf(wallet, isWhole)) {
    const payment = note.spent === undefined && readRow(note)
    if (!payment) continue
    const txid = payment.tx.id('hex')
    const known = wallet.journal.get(txid)
    // Another phone may have made the very same one: that note has a time of its own.
    if (known && known.state !== 'open' && known.at === payment.at) continue
    wallet.journal.set(txid, { ...payment, state: isMeant(payment) ? 'cut short' : 'open' })
  }
}

/** What the miners took when the app ended before the wallet file was written. The oldest first: a later one may have spent its change. */
export function takenUnsaved(wallet: MasterWallet): NotedPayment[] {
  const isSaved = savedIn(wallet.contents.snapshot)
  const left = notesOf(wallet, isWhole).filter((note) => note.spent !== undefined && !isSaved(note))
  return left.flatMap((note) => readRow(note) ?? []).reverse()
}

/** Those that may have gone out although nobody said so. */
export const openPayments = ({ journal }: MasterWallet): JournalEntry[] =>
  [...journal.values()].filter(({ state }) => state !== 'leaving')

/** The open payments that are meant when somebody asks for the same now. */
export const openFor = (wallet: MasterWallet, request: object): JournalEntry[] => {
  const text = JSON.stringify(request)
  return openPayments(wallet).filter((payment) => payment.request === text && isMeant(payment))
}

/** Those that were too large to be kept whole when the app ended. */
const namesLeft = (wallet: MasterWallet): NameNote[] =>
  notesOf(wallet, isName).filter(({ txid }) => !wallet.journal.has(txid) && !wallet.ourPays.has(txid))

/** For the screens: who closed the app in the middle of a payment must look before paying again. */
export const cutShortPayments = (wallet: MasterWallet): CutShortPayment[] =>
  [
    ...openPayments(wallet).flatMap((payment) => (payment.state === 'open' ? [] : inShort(payment))),
    ...namesLeft(wallet),
  ].map(({ txid, at, sent }) => ({ txid, at, sent }))

/** For the screens: dollars come to other satoshis by the next price, but must mean the same payment. */
export const unsurePayments = (wallet: MasterWallet): UnsurePayment[] =>
  openPayments(wallet).flatMap((payment) => {
    if (!isMeant(payment)) return []
    const to = payeeOf(payment)
    const { txid, sent } = inShort(payment)
    const isCounted = !wallet.utxos.some(liesAt(new Set(spentOutpoints(payment.tx))))
    return { txid, sent, ...(to && { to }), ...(isCounted && { isCounted }) }
  })

/** The payment of another run that carried the same file and was too large to be kept whole. */
export function sameFileBefore(wallet: MasterWallet, tx: Transaction): CutShortPayment | undefined {
  const left = namesLeft(wallet)
  const file = left.length > 0 && fileIn(tx)
  // The very same transaction pays once, however often it is sent.
  return left.find((one) => one.file === file && one.txid !== tx.id('hex'))
}

export const forgetFile = ({ txid }: CutShortPayment): void => notes.drop((note) => note.txid === txid)

/** The longest script holds the file. Where many coins made the payment large, it is the payee's, and the sum tells two apart. */
function fileIn({ outputs }: Transaction): string {
  let longest: Uint8Array = new Uint8Array()
  let paid = 0
  for (const { lockingScript, satoshis = 0 } of outputs) {
    const script = lockingScript.toUint8Array()
    if (script.length <= longest.length) continue
    longest = script
    paid = satoshis
  }
  return `${toHex(sha256(longest))} ${paid}`
}
