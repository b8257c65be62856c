// Remembers the name of what the user wants to open, so that the screen can show it during the lookup. If the user
// opens something else first, the result of the lookup is dropped.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'

let wait: { name: string } | null = null
const listeners = newListeners()

function change(next: typeof wait): void {
  if (next === wait) return
  wait = next
  listeners.tell()
}

/** The name of what will open in a moment; null if nothing will. */
export const useWait = (): string | null => useSyncExternalStore(listeners.subscribe, () => wait?.name ?? null)

export const endWait = (): void => change(null)

/** Returns what `look` found; undefined if it failed, or if something else was opened in the meantime. */
export async function waitFor<Found>(name: string, look: () => Promise<Found>): Promise<Found | undefined> {
  const mine = { name }
  change(mine)
  const found = await look().catch(() => undefined)
  if (wait !== mine) return undefined
  change(null)
  return found
}
