// The windows that are open, from unlock to lock. Every change is a function of the latest list.
import { useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import type { Windows } from './window-list.ts'

let windows: Windows = []
const listeners = newListeners()

export const windowsNow = (): Windows => windows

export function changeWindows(change: (windows: Windows) => Windows): void {
  const next = change(windows)
  if (next === windows) return
  windows = next
  listeners.tell()
}

export const useWindows = (): Windows => useSyncExternalStore(listeners.subscribe, windowsNow)

let ids = 0
/** Returns an id for a window or a tab, which is never used again while the page is open. */
export const newId = (): number => ++ids
