// Stores encrypted lists on this device. Each identity encrypts its own part, and leaves the other parts as they are.
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { allStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

export interface SealedList {
  entries: unknown[]
  /** The parts that this identity can't open. */
  closed: readonly string[]
  /** Whether some entries are not encrypted yet. */
  isOpen: boolean
}

const partsOf = (key: string): unknown[] => {
  const stored = readStoredJson(key) ?? []
  return Array.isArray(stored) ? stored : [stored]
}

export async function readSealed(key: string): Promise<SealedList> {
  const parts = partsOf(key)
  const closed: string[] = []
  const entries: unknown[] = []
  for (const part of parts) {
    if (typeof part !== 'string') {
      entries.push(part)
      continue
    }
    const list = parseJson(await window.quenrix.wallet.varnokKept('open', part).catch(() => ''))
    if (Array.isArray(list)) entries.push(...list)
    else closed.push(part)
  }
  return { entries, closed, isOpen: parts.some((part) => typeof part !== 'string') }
}

/** Encrypts each part. A part can have at most about two million bytes. */
export const sealParts = (parts: readonly (readonly unknown[])[]): Promise<string[]> =>
  Promise.all(parts.map((part) => window.quenrix.wallet.varnokKept('seal', JSON.stringify(part))))

const turns = new Map<string, Promise<unknown>>()

/**
 * Stores an entry without encryption, so that it is not lost if the app is closed right now. The next change encrypts
 * it. Returns false if the device is full.
 */
export const addAtOnce = (key: string, entry: unknown): boolean => writeStoredJson(key, [...partsOf(key), entry])

/**
 * Changes the active identity's list, one change after the other. `change` may return the same array if it changes
 * nothing. It is called again if the list was deleted in the meantime. Entries that are not encrypted yet are encrypted
 * in any case. Returns false if the device is full.
 */
export function changeSealed(key: string, change: (entries: unknown[]) => unknown[]): Promise<boolean> {
  const changed = (turns.get(key) ?? Promise.resolve()).then(() => changeNow(key, change))
  turns.set(
    key,
    changed.catch(() => {}),
  )
  return changed
}

async function changeNow(key: string, change: (entries: unknown[]) => unknown[]): Promise<boolean> {
  const { wallet } = window.quenrix
  const { address } = await wallet.identityAddress()
  const before = partsOf(key)
  const { entries, closed, isOpen } = await readSealed(key)
  const next = change(entries)
  if (next === entries && !isOpen) return true
  const sealed = next.length > 0 ? await sealParts([next]) : []
  // If another identity has become active, the list may be encrypted with the wrong key. Don't store it.
  if ((await wallet.identityAddress()).address !== address)
    throw new Failure('declined', 'You switched to another wallet.')
  const parts = partsOf(key)
  // New entries are added at the end. If the earlier ones have changed, the list was deleted in the meantime: start
  // again, so that nothing deleted comes back.
  if (!isSame(parts.slice(0, before.length), before)) return changeNow(key, change)
  const all = [...sealed, ...closed, ...parts.slice(before.length)]
  return all.length > 0 ? writeStoredJson(key, all) : writeStored(key, null)
}

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/** Encrypts the entries that are not encrypted yet, in all lists whose key begins with `prefix`. */
export async function sealOldLists(prefix: string): Promise<void> {
  const isOpen = (key: string) => partsOf(key).some((part) => typeof part !== 'string')
  for (const key of Object.keys(allStored((key) => key.startsWith(prefix))))
    if (isOpen(key)) await changeSealed(key, (same) => same)
}
