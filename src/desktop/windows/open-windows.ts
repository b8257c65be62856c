// The windows that are open, from unlock to lock. Every change is a function of the latest list.
import { useSyncExternalStore } from 'react'
import type { Windows } from './window-list.ts'

let windows: Windows = []
const listeners = new Set<() => void>()

export const windowsNow = (): Windows => windows

export function changeWindows(change: (windows: Windows) => Windows): void {
  const next = change(windows)
  if (next === windows) return
  windows = next
  for (const listener of [...listeners]) listener()
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export const useWindows = (): Windows => useSyncExternalStore(subscribe, windowsNow)

let ids = 0
/** Of a window or a tab; never used again while the page lives. */
export const newId = (): number => ++ids
