// The letter that a notice leads to: the screen that shows it may be open already, or still load.
import { useSyncExternalStore } from 'react'

let wanted: string | null = null
const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** By its id; null once it is open, or nobody may see it any more. */
export function wantLetter(id: string | null): void {
  wanted = id
  for (const listener of [...listeners]) listener()
}

export const useWantedLetter = (): string | null => useSyncExternalStore(subscribe, () => wanted)
