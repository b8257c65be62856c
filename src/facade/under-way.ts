// Notes of payments under way also lie sealed at the network. Without them a phone that is lost between a payment and its answer
// takes the only word of it along: its user pays again, and a payee never finds the money.
import { sealingKeyOf } from '#chain/keys/brc42.ts'
import { openBytes, sealBytes } from '#chain/seals/aes.ts'
import { type Bytes, fromBase64, fromUtf8, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { every, later, now, within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { listIn, parseJson } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { bookOf, number, type Read, readAs, record, text } from '#common/shape.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import { allStored, readStored, writeNote, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { StoredBook } from '#engine/records.ts'
import { copySitesNow } from '#people/sites/store/site-copies.ts'
import { readersBooks } from './address-books.ts'
import { changesOf } from './changes.ts'
import { isEmpty } from './vault/belongings.ts'
import { isMadeHere, noteBroughtBack } from './vault/new-words.ts'

/** Where the app keeps them. What is new and paid for begins with the first. */
const NOTES = [
  'quenrix.paid.',
  'quenrix.ads.booking',
  'quenrix.boards.paid',
  'quenrix.buys.',
  'quenrix.chains.begun',
  'quenrix.chains.under-way',
  'quenrix.covers.',
  'quenrix.deskSales',
  'quenrix.founders.sent',
  'quenrix.founders.unwritten',
  'quenrix.land.cards',
  'quenrix.land.paid',
  'quenrix.market.',
  'quenrix.mint.pending',
  'quenrix.moskel.bet.',
  'quenrix.names.renewals',
  'quenrix.oramel.untold',
  'quenrix.pages.',
  'quenrix.paint.open',
  'quenrix.pay.',
  'quenrix.paymail.untold',
  'quenrix.pools.opened',
  'quenrix.saito.spent',
  'quenrix.sites.signed',
  'quenrix.sites.uncopied',
  'quenrix.tips.open',
  'quenrix.vote.invites.pending',
  'quenrix.webMade:',
  'quenrix.zortaSwaps',
  'vivevizu.paid',
  'vivevizu.party.unsent',
]
/** The wallet's own payments. */
const LEAVING = 'quenrix.wallet.leaving'

const DEVICE = 'quenrix.wallet.device'
const HEARD = 'quenrix.wallet.notes-of.'

const SETTLED_MS = 3_000
const AGAIN_MS = 15_000
/** A payment waits no longer for the copy of its note. */
const PATIENCE_MS = 1_500
/** As long as a phone has not heard of the others it waits longer: one of them may have paid just that. */
const FIRST_PATIENCE_MS = 5_000
/** Once a payment was refused, whoever asked for it has struck its note by then. */
const STRUCK_MS = 300
const HAND_OVER_MS = 2_000
/** What nobody ended by then never will be. */
const OLD_MS = 30 * 86_400_000
/** A phone that says nothing for so long may be lost, though the user has another in use: that one ends what it left open. */
const SILENT_MS = 7 * 86_400_000
const TRIES = 3

/** By device: a user may have several phones, each with payments of its own. */
const Copy = record({ at: number, notes: bookOf(text) })
type Copy = Read<typeof Copy>
const Copies = bookOf(Copy)
type Copies = Read<typeof Copies>

/** What lies at the network for one wallet. */
interface Box {
  name: string
  key: Bytes
  copies: Copies
  /** null when nothing lies there. */
  ver: string | null
  /** The notes of this device as they lie there; null before they do. */
  told: string | null
}

const boxes = new WeakMap<Bytes, Box>()

/** Name and key come from the phrase, as for its address book: a new phone finds the box with nothing else. */
const keyFor = (identityKey: Bytes, id: string): Bytes =>
  sealingKeyOf(identityKey, [2, 'quenrix payments under way'], id, 'self')
const nameOf = (identityKey: Bytes): string => toHex(sha256(keyFor(identityKey, 'name')))

async function boxOf(identityKey: Bytes): Promise<Box> {
  const known = boxes.get(identityKey)
  if (known) return known
  const key = keyFor(identityKey, 'seal')
  const box: Box = { name: nameOf(identityKey), key, copies: new Map(), ver: null, told: null }
  await take(box, await readersBooks.get(box.name))
  boxes.set(identityKey, box)
  return box
}

async function take(box: Box, stored: StoredBook | null): Promise<void> {
  box.ver = stored?.ver ?? null
  const json = stored && fromUtf8(await openBytes(box.key, fromBase64(stored.sealed)).catch(() => new Uint8Array()))
  box.copies = readAs(Copies, json && parseJson(json)) ?? new Map()
}

export const isNote = (key: string): boolean => key.startsWith(LEAVING) || NOTES.some((part) => key.startsWith(part))

/** What is open on this device. */
const notesHere = (): Map<string, string> =>
  new Map(Object.entries(allStored(isNote)).filter(([, note]) => !isEmpty(note)))

const textOf = (notes: ReadonlyMap<string, string>): string => JSON.stringify([...notes].sort())

/** Without the wallet's own payments: most of those are through before a copy could be anywhere. */
const toBeTold = (notes: ReadonlyMap<string, string>) => new Map([...notes].filter(([key]) => !key.startsWith(LEAVING)))
/** Those, as they were last copied. */
let awaited = textOf(new Map())

type Note = readonly [key: string, text: string]
/** Answers whether the device had room for all of them. */
const putDown = (notes: readonly Note[]): boolean =>
  notes.filter(([key, text]) => !writeNote(key, merged(readStored(key), text))).length === 0

/** What other phones left open and this one took up, since the last payment that waited for it. */
let brought: Note[] = []

let turn: Promise<unknown> = Promise.resolve()

/** Brings the copy of the wallet in front in step, one after the other. */
export function copyNotes(engine: MasterWallet): Promise<void> {
  const run = turn.then(() => copyOnce(engine)).finally(() => tellUnheard(engine))
  turn = run.catch(() => {})
  return run
}

async function copyOnce(engine: MasterWallet): Promise<void> {
  if (!engine.identitySource()) return
  const identityKey = engine.identityRootKey()
  if (engine.settings.addressBook === false) return forget(identityKey)
  if (!engine.bookOn()) return
  const device = deviceName()
  // A lost phone may have paid with another wallet in front.
  for (const key of unheardOf(engine))
    if (key !== identityKey) takeUp(engine, await boxOf(key), (from) => from !== device)
  const box = await boxOf(identityKey)
  // A device that is new to the wallet takes up what others left open: their phone may be lost.
  const isNewHere = !hasHeard(box.name)
  // A wallet that was closed meanwhile leaves the notes to the next one.
  for (let tries = 0; tries < TRIES && engine.bookOn(); tries++) {
    // Again after a conflict: the other phone may have begun a payment since.
    takeUp(engine, box, (from, { at }) => from !== device && (isNewHere || now() - at >= SILENT_MS))
    const notes = notesHere()
    const text = textOf(notes)
    if (box.told === text || (notes.size === 0 && !box.copies.has(device))) return

    for (const [name, { at }] of box.copies) if (now() - at > OLD_MS) box.copies.delete(name)
    if (notes.size > 0) box.copies.set(device, { at: now(), notes })
    else box.copies.delete(device)
    const answer = await readersBooks.put(box.name, await sealBox(box), box.ver)
    if ('ver' in answer) {
      box.ver = answer.ver
      box.told = text
      awaited = textOf(toBeTold(notes))
      return
    }
    await take(box, answer.conflict)
  }
}

async function sealBox({ key, copies }: Box): Promise<string> {
  const rows = [...copies].map(([name, { at, notes }]) => [name, { at, notes: Object.fromEntries(notes) }])
  return toBase64(await sealBytes(key, utf8(JSON.stringify(Object.fromEntries(rows)))))
}

/** The user wants no copies at the network. */
async function forget(identityKey: Bytes): Promise<void> {
  const name = nameOf(identityKey)
  if (!hasHeard(name)) return
  await readersBooks.drop(name)
  boxes.delete(identityKey)
  noteHeard(name, false)
}

/** Takes up what other phones left open; answers whether there was room for it. */
function takeUp(engine: MasterWallet, { name, copies }: Box, isWanted: (from: string, copy: Copy) => boolean): boolean {
  const others = [...copies].filter((copy) => isWanted(...copy))
  if (others.length === 0 && hasHeard(name)) return true
  const notes = others.flatMap(([, copy]) => [...copy.notes].filter(([key]) => isNote(key)))
  const isKept = putDown(notes)
  brought.push(...notes)
  if (notes.length > 0) engine.takeCutShort()
  heard.add(name)
  // A full device leaves them where they are, and takes them up at its next start.
  if (!isKept) return false
  // From here on they are this device's own.
  for (const [from] of others) copies.delete(from)
  noteHeard(name, true)
  return true
}

/** The wallets, by the name of their box, of which this device has read what others left open. A full one keeps no mark of it. */
const heard = new Set<string>()
const hasHeard = (name: string): boolean => heard.has(name) || readStored(HEARD + name) !== null

function noteHeard(name: string, isHeard: boolean): void {
  if (isHeard) heard.add(name)
  else heard.delete(name)
  writeStored(HEARD + name, isHeard ? '1' : null)
}

/** Both lists, or both records, in one; what this device has counts more. */
function merged(here: string | null, there: string): string {
  if (here === null || isEmpty(here)) return there
  const own = parseJson(here)
  const other = parseJson(there)
  if (Array.isArray(own) && Array.isArray(other)) {
    const known = new Set(own.map((entry) => JSON.stringify(entry)))
    return JSON.stringify([...own, ...other.filter((entry) => !known.has(JSON.stringify(entry)))])
  }
  const isRecord = (value: unknown): value is object =>
    typeof value === 'object' && value !== null && !Array.isArray(value)
  return isRecord(own) && isRecord(other) ? JSON.stringify({ ...other, ...own }) : here
}

let ownName = ''
/** It stays the same on a full device, too, as long as the app lives. */
function deviceName(): string {
  ownName = readStored(DEVICE) ?? (ownName || toHex(randomBytes(8)))
  writeStored(DEVICE, ownName)
  return ownName
}

/**
 * What this phone found and has open goes to the user's next one, and comes from the one before: keys that money came to, and
 * these notes. It never fails, and waits for no network that is away.
 */
export async function handOver(engine: MasterWallet): Promise<void> {
  const isDue = engine.bookTimer !== null || engine.bookRun !== null
  await within(
    HAND_OVER_MS,
    Promise.allSettled([isDue && engine.syncBooks(), copyNotes(engine), copySitesNow()]),
    undefined,
  )
  tellUnheard(engine)
}

/** The same for a wallet that its user brought to this device, which may have had it before: another phone had it since. */
export async function takeOver(engine: MasterWallet): Promise<void> {
  for (const { sourceId } of engine.identities()) {
    const identityKey = engine.material.get(sourceId)?.identity
    if (!identityKey) continue
    noteBroughtBack(sourceId)
    boxes.delete(identityKey)
    noteHeard(nameOf(identityKey), false)
  }
  await handOver(engine)
}

const OTHER_PHONE =
  'Your other phone was paying at the same time, so nothing was sent. Look at your activity, then try again.'

const SAME_ELSEWHERE =
  'Your other phone started this payment and may not have finished it. Nothing was sent now. You can safely send it again: you only pay once.'

/** Payments whose payee finds the money only once somebody has told them: no activity shows whether they were. */
const TO_TELL = ['quenrix.pay.undelivered.v1', 'quenrix.paymail.untold.v1']

/** Takes up what a phone left that was paying just what this one pays now; answers whether there was any. */
async function takeUpSame(engine: MasterWallet, txid: string): Promise<boolean> {
  const identityKey = engine.material.get(engine.identitySource()?.id ?? '')?.identity
  const box = identityKey && boxes.get(identityKey)
  if (!box || !TO_TELL.some((key) => readStored(key)?.includes(txid))) return false
  const device = deviceName()
  const leftBy = ({ notes }: Copy) => TO_TELL.flatMap((key) => listIn(parseJson(notes.get(key) ?? '')))
  const others = [...box.copies].filter(([from, copy]) => from !== device && leftBy(copy).length > 0)
  if (others.length === 0) return false
  const { isBegunElsewhere } = await import('./services/payment-clients.ts')
  const same = others.flatMap(([from, copy]) => (isBegunElsewhere(txid, leftBy(copy)) ? [from] : []))
  // With no room for them the next press could not know them either.
  return same.length > 0 && takeUp(engine, box, (from) => same.includes(from))
}

/** The user's wallets with which other phones may have left something open: this one has yet to hear of it. */
const unheardOf = (engine: MasterWallet): Bytes[] =>
  engine.identities().flatMap(({ sourceId }) => {
    const key = isMadeHere(sourceId) ? undefined : engine.material.get(sourceId)?.identity
    return key && !hasHeard(nameOf(key)) ? [key] : []
  })

const isUnheard = (engine: MasterWallet): boolean => engine.bookOn() && unheardOf(engine).length > 0

/** The screens say so before anything is paid a second time. */
function tellUnheard(engine: MasterWallet): void {
  const otherPhoneUnheard = isUnheard(engine)
  if (engine.otherPhoneUnheard === otherPhoneUnheard) return
  engine.otherPhoneUnheard = otherPhoneUnheard
  changesOf(engine)()
}

/** Keeps the copy in step until the returned function is called. A payment that somebody must be told of waits for it. */
export function keepNotes(engine: MasterWallet): () => void {
  const copy = () => copyNotes(engine).catch(() => {})
  // By then most payments are through, and a new phone need not end them a second time.
  let callOff = later(SETTLED_MS, copy)
  engine.beforeSending = async (txid) => {
    const isNew = textOf(toBeTold(notesHere())) !== awaited
    const isFirst = isUnheard(engine)
    const onDisk = notesOnDisk()
    if (isFirst) brought = []
    // A single lost answer must not cost a lost phone its note.
    const copied = copyNotes(engine).catch(copy)
    callOff()
    callOff = later(SETTLED_MS, copy)
    if (isNew || isFirst) await within(isFirst ? FIRST_PATIENCE_MS : PATIENCE_MS, copied, undefined)
    await onDisk
    // The copy has just heard of the other phones: this asks nobody.
    if (isNew && !isFirst && txid && (await takeUpSame(engine, txid))) throw new Failure('refused', SAME_ELSEWHERE)
    // What is asked for here was made without them.
    if (!isFirst || brought.length === 0) return
    // Whoever asked for this payment strikes its note now, and with it what the other phone left of the same: that is put back.
    const notes = brought.filter(([key]) => !key.startsWith(LEAVING))
    later(STRUCK_MS, () => putDown(notes))
    throw new Failure('refused', OTHER_PHONE)
  }
  const stop = every(AGAIN_MS, copy)
  // Whoever leaves the app as soon as they have paid: their other phone is not to think that the payment was cut short.
  window.addEventListener('visibilitychange', copy)
  return () => {
    engine.beforeSending = null
    window.removeEventListener('visibilitychange', copy)
    callOff()
    stop()
  }
}
