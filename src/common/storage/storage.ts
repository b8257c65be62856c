// Reads and writes the browser's store of texts by key: preferences, lists, and notes of payments. The store may be
// full, forbidden or missing. Nothing here throws then: writing returns false, and reading returns null.
import { Failure } from '../errors.ts'
import { announce } from '../events.ts'

type Kind = 'local' | 'session'

let given: Storage | null = null

/** Replaces the browser's store in tests. */
export const useStorage = (other: Storage): void => {
  given = other
  notOnDisk.clear()
}
/** Whether a test has replaced the browser's store. Then nothing goes to the disk. */
export const isStoreReplaced = (): boolean => given !== null

/** The keys that this page has changed since `on-disk.ts` last wrote to its database. */
export const notOnDisk = new Set<string>()
let hearOfChange = (): void => {}
export const onChange = (hear: () => void): void => {
  hearOfChange = hear
}

function store(kind: Kind): Storage | null {
  try {
    return given ?? (kind === 'local' ? globalThis.localStorage : globalThis.sessionStorage) ?? null
  } catch {
    return null
  }
}

/** Whether the browser's settings forbid this page to store anything. */
export function isStoreForbidden(): boolean {
  try {
    void globalThis.localStorage
    return false
  } catch {
    return true
  }
}

export function readStored(key: string, kind: Kind = 'local'): string | null {
  try {
    return store(kind)?.getItem(key) ?? null
  } catch {
    return null
  }
}

/**
 * The key for the details of pieces, such as their names. When the store is full, `writeStored` removes them, because
 * they are large and can be read again.
 */
export const PIECE_META_KEY = 'quenrix.piecemeta.v1'

/**
 * The key for a text of blanks that only takes up room. `writeNote` removes it when the note of a payment needs that
 * room.
 */
export const ROOM_KEY = 'quenrix.room.v1'

/** The key for the number of times that `on-disk.ts` has written to its database. */
export const TIMES_KEY = 'quenrix.wallet.on-disk.times'

/** If only these keys change, `on-disk.ts` writes nothing: it does no harm if a crash loses such a change. */
const STAYS_OFF_DISK = [PIECE_META_KEY, ROOM_KEY, TIMES_KEY, 'quenrix.runNote']

function put(key: string, text: string | null, kind: Kind = 'local'): boolean {
  try {
    const place = store(kind)
    const isNew = place?.getItem(key) !== text
    if (text === null) place?.removeItem(key)
    else place?.setItem(key, text)
    if (isNew && kind === 'local' && !isStoreReplaced() && !STAYS_OFF_DISK.includes(key)) {
      notOnDisk.add(key)
      hearOfChange()
    }
    return place !== null
  } catch {
    return false
  }
}

/** Stores the text, or removes the key for null; returns whether that worked. */
export function writeStored(key: string, text: string | null, kind: Kind = 'local'): boolean {
  if (put(key, text, kind)) return true
  const mayMakeRoom = kind === 'local' && key !== PIECE_META_KEY && readStored(PIECE_META_KEY) !== null
  return mayMakeRoom && put(PIECE_META_KEY, null) && put(key, text)
}

/** How many characters to reserve for notes of payments. That is enough for a few. */
const ROOM = 16_384

/** Reserves room for the notes of payments: `ROOM` characters, or all that is left on a device that is nearly full. */
export function keepRoom(): void {
  let kept = readStored(ROOM_KEY)?.length ?? 0
  for (let more = ROOM; more >= 1; more /= 2)
    if (kept + more <= ROOM && put(ROOM_KEY, ' '.repeat(kept + more))) kept += more
}

/**
 * Stores the note of a payment, in the reserved room if there is no other. Returns whether that worked. Without a note,
 * a user whose app is closed in the middle of a payment may pay twice.
 */
export function writeNote(key: string, text: string): boolean {
  const isKept = put(key, text) || (put(ROOM_KEY, null) && writeStored(key, text))
  keepRoom()
  return isKept
}

/** The stored JSON, or null when there is none or it does not parse. The caller checks its shape. */
export function readStoredJson(key: string, kind: Kind = 'local'): unknown {
  const text = readStored(key, kind)
  if (text === null) return null
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** The error for a payment that is not made because the device has no room to note `what`. */
export const noRoomFor = (what: string): Failure =>
  new Failure('invalid', `This device has no room left to keep ${what}, so nothing was paid. Free some space first.`)

export const writeStoredJson = (key: string, value: unknown, kind: Kind = 'local'): boolean =>
  writeStored(key, JSON.stringify(value), kind)

/** Stores something that the user chose or arranged. If there is no room for it, the shell tells them. */
export function keepChoice(key: string, value: unknown): void {
  if (!writeStoredJson(key, value)) announce('quenrix:not-kept')
}

/** Everything that the browser keeps for good, by its key. */
export function allStored(isWanted = (_key: string): boolean => true): Record<string, string> {
  const place = store('local')
  const keys = Array.from({ length: place?.length ?? 0 }, (_, at) => place?.key(at) ?? '').filter(isWanted)
  return Object.fromEntries(keys.map((key) => [key, readStored(key) ?? '']))
}
