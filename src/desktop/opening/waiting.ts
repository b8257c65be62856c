// What was pressed and is still being looked up: the user sees its name meanwhile, and whatever they open next calls it off.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'

let wait: { name: string } | null = null
const listeners = newListeners()

function change(next: typeof wait): void {
  if (next === wait) return
  wait = next
  listeners.tell()
}

/** The name of what will open in a moment; null when nothing will. */
export const useWait = (): string | null => useSyncExternalStore(listeners.subscribe, () => wait?.name ?? null)

export const endWait = (): void => change(null)

/** What was looked up; undefined when it failed, or when something else was opened meanwhile. */
export async function waitFor<Found>(name: string, look: () => Promise<Found>): Promise<Found | undefined> {
  const mine = { name }
  change(mine)
  const found = await look().catch(() => undefined)
  if (wait !== mine) return undefined
  change(null)
  return found
}
