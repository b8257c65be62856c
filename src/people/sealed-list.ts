// Lists in the browser's store that nobody reads while the wallet is locked: sealed by the identity in front, in parts. What
// another identity sealed, or another device of the user, lies beside them and stays.
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { allStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

export interface SealedList {
  entries: unknown[]
  /** Parts that do not open now. */
  closed: readonly string[]
  /** Some are from before they were sealed. */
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

/** Each part is at most some two million bytes. */
export const sealParts = (parts: readonly (readonly unknown[])[]): Promise<string[]> =>
  Promise.all(parts.map((part) => window.quenrix.wallet.varnokKept('seal', JSON.stringify(part))))

const turns = new Map<string, Promise<unknown>>()

/** Puts an entry there at once, for the next change to seal: the app may end before it is. Answers whether there was room. */
export const addAtOnce = (key: string, entry: unknown): boolean => writeStoredJson(key, [...partsOf(key), entry])

/**
 * Changes the list of the identity in front, one change after the other. The same list leaves it as it is, but for what was not
 * sealed yet. Answers whether the device had room for it.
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
    // Another identity's seal would never open again for this one.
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

/** Seals the lists of this beginning that lie here from before they were sealed. */
export async function sealOldLists(prefix: string): Promise<void> {
  const isOpen = (key: string) => partsOf(key).some((part) => typeof part !== 'string')
  for (const key of Object.keys(allStored((key) => key.startsWith(prefix))))
    if (isOpen(key)) await changeSealed(key, (same) => same)
}
