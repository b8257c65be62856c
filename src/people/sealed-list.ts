// Lists in the browser's store that nobody can read while the wallet is locked. The identity in front seals them, in parts. Parts that it
// can't open, such as those of another identity, stay as they are.
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { allStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

export interface SealedList {
  entries: unknown[]
  /** Parts that could not be opened. */
  closed: readonly string[]
  /** Whether some entries are not sealed yet. */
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

/** Seals each part. A part may have two million bytes or so at most. */
export const sealParts = (parts: readonly (readonly unknown[])[]): Promise<string[]> =>
  Promise.all(parts.map((part) => window.quenrix.wallet.varnokKept('seal', JSON.stringify(part))))

const turns = new Map<string, Promise<unknown>>()

/** Stores an entry at once without sealing it, in case the app is closed. The next change seals it. Returns whether there was room. */
export const addAtOnce = (key: string, entry: unknown): boolean => writeStoredJson(key, [...partsOf(key), entry])

/**
 * Changes the list of the identity in front, one change after the other. If `change` returns the same array, nothing happens, except that
 * entries that are not sealed yet get sealed. Returns whether the device had room for the list.
 */
export function changeSealed(key: string, change: (entries: unknown[]) => unknown[]): Promise<boolean> {
  const changed = (turns.get(key) ?? Promise.resolve()).then(async () => {
    const { wallet } = window.quenrix
    const { address } = await wallet.identityAddress()
    const { length } = partsOf(key)
    const { entries, closed, isOpen } = await readSealed(key)
    const next = change(entries)
    if (next === entries && !isOpen) return true
    const sealed = next.length > 0 ? await sealParts([next]) : []
    // Another wallet may have come to the front and sealed the list with its key. The identity whose list this is could never open it
    // again.
    if ((await wallet.identityAddress()).address !== address)
      throw new Failure('declined', 'You switched to another wallet.')
    const addedMeanwhile = partsOf(key).slice(length)
    const parts = [...sealed, ...closed, ...addedMeanwhile]
    return parts.length > 0 ? writeStoredJson(key, parts) : writeStored(key, null)
  })
  turns.set(
    key,
    changed.catch(() => {}),
  )
  return changed
}

/** Seals the unsealed entries of every list whose key begins with this prefix. */
export async function sealOldLists(prefix: string): Promise<void> {
  const isOpen = (key: string) => partsOf(key).some((part) => typeof part !== 'string')
  for (const key of Object.keys(allStored((key) => key.startsWith(prefix))))
    if (isOpen(key)) await changeSealed(key, (same) => same)
}
