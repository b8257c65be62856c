// What the browser keeps by name: preferences, lists, and notes of payments (`writeNote`). It may be full, forbidden or absent: reading
// then gives null, writing does nothing.
import { Failure } from '../errors.ts'
import { announce } from '../events.ts'

type Kind = 'local' | 'session'

let given: Storage | null = null

/** Tests put a store of their own in the place of the browser's. */
export const useStorage = (other: Storage): void => {
  given = other
}

function store(kind: Kind): Storage | null {
  try {
    return given ?? (kind === 'local' ? globalThis.localStorage : globalThis.sessionStorage) ?? null
  } catch {
    return null
  }
}

export function readStored(key: string, kind: Kind = 'local'): string | null {
  try {
    return store(kind)?.getItem(key) ?? null
  } catch {
    return null
  }
}

/** What pieces are called: large, and read again from the network. In a full store it gives way to what would be lost. */
export const PIECE_META_KEY = 'quenrix.piecemeta.v1'

function put(key: string, text: string | null, kind: Kind = 'local'): boolean {
  try {
    const place = store(kind)
    if (text === null) place?.removeItem(key)
    else place?.setItem(key, text)
    return place !== null
  } catch {
    return false
  }
}

/** Stores the text, or removes the key for null; answers whether it is kept. */
export function writeStored(key: string, text: string | null, kind: Kind = 'local'): boolean {
  if (put(key, text, kind)) return true
  const mayMakeRoom = kind === 'local' && key !== PIECE_META_KEY && readStored(PIECE_META_KEY) !== null
  return mayMakeRoom && put(PIECE_META_KEY, null) && put(key, text)
}

/** Takes up some room, which only `writeNote` gives free. */
export const ROOM_KEY = 'quenrix.room.v1'
/** Characters: enough for a few payments. */
const ROOM = 16_384

/** Sees to it that there is some; on a device that is nearly full all there is: what a note leaves free, others would take for good. */
export function keepRoom(): void {
  let kept = readStored(ROOM_KEY)?.length ?? 0
  for (let more = ROOM; more >= 1; more /= 2)
    if (kept + more <= ROOM && put(ROOM_KEY, ' '.repeat(kept + more))) kept += more
}

/**
 * Stores notes of payments that go out on a full device as well: whoever closes the app in the middle of one that nobody noted pays it
 * again.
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

/** Refuses to pay for what nobody would know of after the app's end. */
export const noRoomFor = (what: string): Failure =>
  new Failure('invalid', `This device has no room left to keep ${what}, so nothing was paid. Free some first.`)

export const writeStoredJson = (key: string, value: unknown, kind: Kind = 'local'): boolean =>
  writeStored(key, JSON.stringify(value), kind)

/** Stores what the user chose or arranged; the shell tells them when there is no room for it. */
export function keepChoice(key: string, value: unknown): void {
  if (!writeStoredJson(key, value)) announce('quenrix:not-kept')
}

/** What the browser keeps for good, by its key. */
export function allStored(isWanted = (_key: string): boolean => true): Record<string, string> {
  const place = store('local')
  const keys = Array.from({ length: place?.length ?? 0 }, (_, at) => place?.key(at) ?? '').filter(isWanted)
  return Object.fromEntries(keys.map((key) => [key, readStored(key) ?? '']))
}
