// Stores sealed copies of the notes of unfinished payments at the network, for the case that the phone is lost between
// a payment and its answer. Without these copies, the user would pay again on the next phone, and a payee might never
// find the money.
import { sealingKeyOf } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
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
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { StoredBook } from '#engine/records.ts'
import { copySitesNow } from '#people/sites/store/site-copies.ts'
import { readersBooks } from './address-books.ts'
import { changesOf } from './changes.ts'
import { isEmpty, isNote, LEAVING, merged } from './payment-notes.ts'
import { isMadeHere, noteBroughtBack } from './vault/new-words.ts'

const DEVICE = 'quenrix.wallet.device'
const HEARD = 'quenrix.wallet.notes-of.'
/** The key that marks a device which has taken over notes of other devices. */
const HAS_OTHERS = `${HEARD}others`

const SETTLED_MS = 3_000
const AGAIN_MS = 15_000
/** How long a payment waits for the copy of its note. */
const PATIENCE_MS = 1_500
/**
 * How long a payment waits for the notes of the user's other phones, if this phone has not read them yet. One of those
 * phones may have made this very payment.
 */
const FIRST_PATIENCE_MS = 5_000
/** How long to wait after refusing a payment, so that the caller has certainly removed the payment's note. */
const STRUCK_MS = 300
const HAND_OVER_MS = 2_000
/** After this time without news, a phone's copy is deleted: nobody will finish its payments any more. */
const OLD_MS = 30 * 86_400_000
/**
 * After this time without news, a phone may be lost. The user's other phone then finishes the lost phone's payments.
 */
const SILENT_MS = 7 * 86_400_000
const TRIES = 3
/**
 * How many characters of notes to take over at a time. Phones rarely have more than some thousand, and the device may
 * only have room for five million. Somebody else who knows the phrase of a wallet could fill it.
 */
const TAKEN_MAX = 1_000_000

/** The notes of one device. A user may have several phones, each with payments of its own. */
const Copy = record({ at: number, notes: bookOf(text) })
type Copy = Read<typeof Copy>
const Copies = bookOf(Copy)
type Copies = Read<typeof Copies>

/** What the network keeps for one wallet. */
interface Box {
  name: string
  key: Bytes
  copies: Copies
  /** The version of the copies at the network; null if it has none. */
  ver: string | null
  /** The notes of this device, as this run of the app last copied them; null if it has not done so yet. */
  told: string | null
}

const boxes = new WeakMap<Bytes, Box>()

/**
 * The name and the key of a wallet's box come from its identity key, so that a new phone with the same wallet can find
 * and open the box.
 */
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

/** The notes of unfinished payments on this device. */
const notesHere = (): Map<string, string> =>
  new Map(Object.entries(allStored(isNote)).filter(([, note]) => !isEmpty(note)))

const textOf = (notes: ReadonlyMap<string, string>): string => JSON.stringify([...notes].sort())

/**
 * Returns the notes without those of the wallet's own payments. Most of these are over before a copy could reach the
 * network.
 */
const toBeTold = (notes: ReadonlyMap<string, string>) => new Map([...notes].filter(([key]) => !key.startsWith(LEAVING)))
/** The notes as they were last copied, without those of the wallet's own payments. */
let awaited = textOf(new Map())

type Note = readonly [key: string, text: string]
/** Stores notes, joined with what is already here. Returns whether the device had room for all of them. */
const putDown = (notes: readonly Note[]): boolean =>
  notes.filter(([key, text]) => !writeNote(key, merged(readStored(key), text))).length === 0

/**
 * The notes that this phone has taken over from other phones. A payment that has to wait for such notes empties this
 * list before it waits.
 */
let brought: Note[] = []

let turn: Promise<unknown> = Promise.resolve()

/**
 * Updates the network's copy for the wallet in front, and takes over the notes of phones that may be lost. Calls run
 * one after the other.
 */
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
  // Also take over the notes for the user's other wallets: a lost phone may have paid with one of them.
  for (const key of unheardOf(engine))
    if (key !== identityKey) takeUp(engine, await boxOf(key), (from) => from !== device)
  const box = await boxOf(identityKey)
  // A device that is new to the wallet takes over the notes of all other phones: those phones may be lost.
  const isNewHere = !hasHeard(box.name)
  // Stop if the wallet is closed in the meantime. The notes are then copied after the next unlock.
  for (let tries = 0; tries < TRIES && engine.bookOn(); tries++) {
    // Do this again after a conflict: another phone may have begun a payment since.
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

/** Removes the copies from the network, since the user wants none there. */
async function forget(identityKey: Bytes): Promise<void> {
  const name = nameOf(identityKey)
  if (!hasHeard(name)) return
  await readersBooks.drop(name)
  boxes.delete(identityKey)
  noteHeard(name, false)
}

/**
 * Returns a note without what it says about the user's other wallets; `names` has their keys and addresses. Somebody
 * else may know the phrase of this wallet and write notes for it, but must not decide whom the other wallets pay.
 */
function withoutOthers([key, text]: Note, names: readonly string[]): Note {
  // These payments may use coins of several wallets. The note may say that the miners took one (`spent`). Ask the
  // network instead: the next start would book the payment, and its coins would be gone.
  const withoutSpent = (field: string, value: unknown) => (field === 'spent' ? undefined : value)
  if (key.startsWith(LEAVING)) return [key, JSON.stringify(listIn(parseJson(text)), withoutSpent)]
  // Who is paid doesn't matter: the user may pay another wallet of their own.
  const withoutPayee = (field: string, value: unknown) => (field === 'recipient' ? undefined : value)
  // Only whole words count: the hex of a transaction contains the keys of all wallets that helped to pay.
  const wordsIn = (said: unknown) => JSON.stringify([key, said], withoutPayee).split(/\W+/)
  const isOwn = (said: unknown) => !wordsIn(said).some((word) => names.includes(word))
  const said = parseJson(text)
  if (Array.isArray(said)) return [key, JSON.stringify(said.filter(isOwn))]
  return [key, isOwn(said) ? text : '']
}

/**
 * The identity keys and addresses of the wallets whose boxes `isWanted` chooses, with their addresses on other chains.
 */
const namesOf = (engine: MasterWallet, isWanted: (box: string) => boolean): string[] =>
  engine.identities().flatMap(({ sourceId, identityAddress }) => {
    const key = engine.material.get(sourceId)?.identity
    if (!key || !isWanted(nameOf(key))) return []
    return [identityAddress, toHex(publicKeyOf(key)), ...engine.chainAddressesOf(sourceId)]
  })

/**
 * Removes what the notes on this device say about wallets that are only now added to it. These notes came with another
 * wallet, and somebody else may know its phrase.
 */
export function forgetNotesAbout(engine: MasterWallet, added: readonly WalletSource[]): void {
  // Keep the device's own notes: without them, the user could pay twice. While the address book is off, the device does
  // not know which notes are its own.
  if (readStored(HAS_OTHERS) === null || engine.settings.addressBook === false) return
  const keys = added.flatMap(({ id }) => engine.material.get(id)?.identity ?? [])
  // A wallet that was here before may have left notes of its own.
  const newBoxes = keys.map(nameOf).filter((name) => !hasHeard(name))
  const names = namesOf(engine, (box) => newBoxes.includes(box))
  for (const note of toBeTold(notesHere())) {
    const [key, text] = withoutOthers(note, names)
    writeStored(key, text || null)
  }
}

/** Returns the smallest notes, as many as `TAKEN_MAX` allows. */
function smallest(notes: readonly Note[]): Note[] {
  let room = TAKEN_MAX
  return notes
    .toSorted(([, one], [, other]) => one.length - other.length)
    .filter(([, text]) => {
      room -= text.length
      return room >= 0
    })
}

/** Takes over the notes of the phones that `isWanted` chooses. Returns whether there was room for them. */
function takeUp(engine: MasterWallet, { name, copies }: Box, isWanted: (from: string, copy: Copy) => boolean): boolean {
  const others = [...copies].filter((copy) => isWanted(...copy))
  if (others.length === 0 && hasHeard(name)) return true
  const told = others.flatMap(([, copy]) => [...copy.notes].filter(([key]) => isNote(key)))
  const names = told.length > 0 ? namesOf(engine, (box) => box !== name) : []
  const notes = smallest(told.map((note) => withoutOthers(note, names)).filter(([, text]) => !isEmpty(text)))
  const isKept = putDown(notes)
  brought.push(...notes)
  if (notes.length > 0) {
    writeStored(HAS_OTHERS, '1')
    engine.takeCutShort()
  }
  heard.add(name)
  // A full device leaves the copies at the network, to take them over later.
  if (!isKept) return false
  // From now on, these notes are this device's own.
  for (const [from] of others) copies.delete(from)
  noteHeard(name, true)
  return true
}

/**
 * The names of the boxes that this device has read. They are also kept in memory, because a full device cannot store
 * them.
 */
const heard = new Set<string>()
const hasHeard = (name: string): boolean => heard.has(name) || readStored(HEARD + name) !== null

function noteHeard(name: string, isHeard: boolean): void {
  if (isHeard) heard.add(name)
  else heard.delete(name)
  writeStored(HEARD + name, isHeard ? '1' : null)
}

let ownName = ''
/** Returns the name of this device. A full device cannot store it, so there it only lasts until the app is closed. */
function deviceName(): string {
  ownName = readStored(DEVICE) ?? (ownName || toHex(randomBytes(8)))
  writeStored(DEVICE, ownName)
  return ownName
}

/**
 * Exchanges with the network what the user's phones have to tell each other: keys that money came to, the notes of
 * payments, and the list of the user's sites. Never throws, and waits for the network for two seconds at most.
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

/**
 * Calls `handOver` for a wallet that was just brought to this device. Before that, forgets what this device has read
 * about the user's other phones: they may have used the wallet since.
 */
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

/** Notes of payments whose payee must be told of the money. The activity does not show whether the payee was told. */
const TO_TELL = ['quenrix.pay.undelivered.v1', 'quenrix.paymail.untold.v1']

/**
 * If another phone was making the same payment as this one, takes over that phone's notes. Returns false if there was
 * no such phone, or no room for the notes.
 */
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
  // If there is no room for these notes, it would not help to refuse the payment: the next press would not know of them
  // either.
  return same.length > 0 && takeUp(engine, box, (from) => same.includes(from))
}

/** The keys of the user's identities for which this phone has not yet read the notes of the other phones. */
const unheardOf = (engine: MasterWallet): Bytes[] =>
  engine.identities().flatMap(({ sourceId }) => {
    const key = isMadeHere(sourceId) ? undefined : engine.material.get(sourceId)?.identity
    return key && !hasHeard(nameOf(key)) ? [key] : []
  })

const isUnheard = (engine: MasterWallet): boolean => engine.bookOn() && unheardOf(engine).length > 0

/**
 * Tells the screens whether this phone still has to read the notes of the user's other phones. Until then, users could
 * pay for something twice.
 */
function tellUnheard(engine: MasterWallet): void {
  const otherPhoneUnheard = isUnheard(engine)
  if (engine.otherPhoneUnheard === otherPhoneUnheard) return
  engine.otherPhoneUnheard = otherPhoneUnheard
  changesOf(engine)()
}

/**
 * Keeps the network's copy up to date until the returned function is called. A payment that has a note of its own waits
 * a moment for the copy. Until this phone has read the notes of the user's other phones, every payment waits.
 */
export function keepNotes(engine: MasterWallet): () => void {
  const copy = () => copyNotes(engine).catch(() => {})
  // Also copy the notes a moment after the start and after each payment. Most payments are over by then, so a new phone
  // does not have to finish them.
  let callOff = later(SETTLED_MS, copy)
  engine.beforeSending = async (txid) => {
    const isNew = textOf(toBeTold(notesHere())) !== awaited
    const isFirst = isUnheard(engine)
    const onDisk = notesOnDisk()
    if (isFirst) brought = []
    // Try again if the copy fails: if the phone gets lost, so does every note that was not copied.
    const copied = copyNotes(engine).catch(copy)
    callOff()
    callOff = later(SETTLED_MS, copy)
    if (isNew || isFirst) await within(isFirst ? FIRST_PATIENCE_MS : PATIENCE_MS, copied, undefined)
    await onDisk
    // This sends no request: it looks at the notes of the other phones that the copy has brought.
    if (isNew && !isFirst && txid && (await takeUpSame(engine, txid))) throw new Failure('refused', SAME_ELSEWHERE)
    // If other phones had unfinished payments, this payment was made without knowing of them, and is refused.
    if (!isFirst || brought.length === 0) return
    // The caller now removes this payment's note, and with it another phone's note about the same payment. Put the
    // other phone's note back.
    const notes = brought.filter(([key]) => !key.startsWith(LEAVING))
    later(STRUCK_MS, () => putDown(notes))
    throw new Failure('refused', OTHER_PHONE)
  }
  const stop = every(AGAIN_MS, copy)
  // Copy the notes as soon as the user leaves the app. If they then open their other phone, it must know which payments
  // are over.
  window.addEventListener('visibilitychange', copy)
  return () => {
    engine.beforeSending = null
    window.removeEventListener('visibilitychange', copy)
    callOff()
    stop()
  }
}
