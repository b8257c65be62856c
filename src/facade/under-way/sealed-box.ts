// The sealed box that the network keeps for each wallet. It holds the notes of unfinished payments, as each of the
// user's phones last copied them.
import { sealingKeyOf } from '#chain/keys/brc42.ts'
import { openBytes, sealBytes } from '#chain/seals/aes.ts'
import { type Bytes, fromBase64, fromUtf8, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { bookOf, number, type Read, readAs, record, text } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { StoredBook } from '#engine/records.ts'
import { readersBooks } from '../address-books.ts'

const DEVICE = 'quenrix.wallet.device'
const HEARD = 'quenrix.wallet.notes-of.'

/** The notes of one device. A user may have several phones, each with payments of its own. */
const Copy = record({ at: number, notes: bookOf(text) })
export type Copy = Read<typeof Copy>
const Copies = bookOf(Copy)
type Copies = Read<typeof Copies>

/** What the network keeps for one wallet. */
export interface Box {
  name: string
  key: Bytes
  copies: Copies
  /** The version of the copies at the network; null if it has none. */
  ver: string | null
  /** The notes of this device, as this run of the app last copied them; null if it has not done so yet. */
  told: string | null
}

const boxes = new WeakMap<Bytes, Box>()

/** Returns the wallet's box if this run of the app has read it. */
export const knownBox = (identityKey: Bytes): Box | undefined => boxes.get(identityKey)

export async function boxOf(identityKey: Bytes): Promise<Box> {
  const known = boxes.get(identityKey)
  if (known) return known
  const key = keyFor(identityKey, 'seal')
  const box: Box = { name: nameOf(identityKey), key, copies: new Map(), ver: null, told: null }
  await take(box, await readersBooks.get(box.name))
  boxes.set(identityKey, box)
  return box
}

/**
 * Stores the box at the network. If another phone has changed it in the meantime, reads that phone's changes instead,
 * and returns false.
 */
export async function storeBox(box: Box): Promise<boolean> {
  const answer = await readersBooks.put(box.name, await sealBox(box), box.ver)
  if ('ver' in answer) {
    box.ver = answer.ver
    return true
  }
  await take(box, answer.conflict)
  return false
}

/** Removes the box from the network, since the user wants no copies there. */
export async function dropBox(identityKey: Bytes): Promise<void> {
  const name = nameOf(identityKey)
  if (!hasHeard(name)) return
  await readersBooks.drop(name)
  forgetBox(identityKey)
}

/** Forgets what this device has read in the box. */
export function forgetBox(identityKey: Bytes): void {
  const name = nameOf(identityKey)
  boxes.delete(identityKey)
  heard.delete(name)
  writeStored(HEARD + name, null)
}

/**
 * The name and the key of a wallet's box come from its identity key, so that a new phone with the same wallet can find
 * and open the box.
 */
const keyFor = (identityKey: Bytes, id: string): Bytes =>
  sealingKeyOf(identityKey, [2, 'quenrix payments under way'], id, 'self')
export const nameOf = (identityKey: Bytes): string => toHex(sha256(keyFor(identityKey, 'name')))

async function take(box: Box, stored: StoredBook | null): Promise<void> {
  box.ver = stored?.ver ?? null
  const json = stored && fromUtf8(await openBytes(box.key, fromBase64(stored.sealed)).catch(() => new Uint8Array()))
  box.copies = readAs(Copies, json && parseJson(json)) ?? new Map()
}

async function sealBox({ key, copies }: Box): Promise<string> {
  const rows = [...copies].map(([name, { at, notes }]) => [name, { at, notes: Object.fromEntries(notes) }])
  return toBase64(await sealBytes(key, utf8(JSON.stringify(Object.fromEntries(rows)))))
}

/**
 * The names of the boxes that this device has read. They are also kept in memory, because a full device cannot store
 * them.
 */
const heard = new Set<string>()
export const hasHeard = (name: string): boolean => heard.has(name) || readStored(HEARD + name) !== null

/** Notes that this device has read the box; if `isForGood` is false, only until the app is closed. */
export function noteHeard(name: string, isForGood: boolean): void {
  heard.add(name)
  if (isForGood) writeStored(HEARD + name, '1')
}

let ownName = ''
/** Returns the name of this device. A full device cannot store it, so there it only lasts until the app is closed. */
export function deviceName(): string {
  ownName = readStored(DEVICE) ?? (ownName || toHex(randomBytes(8)))
  writeStored(DEVICE, ownName)
  return ownName
}
