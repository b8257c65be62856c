// The room for windows: the whole screen except the taskbar. A phone shows one window at a time.
import { useSyncExternalStore } from 'react'
import type { Area } from './window-list.ts'

const PHONE_BELOW = 720
const TASKBAR = 34

const isPhone = (): boolean => innerWidth < PHONE_BELOW

/** How many pixels a phone or tablet needs at these sides, for its camera, its clock or its home bar. */
export function safeAt(...sides: readonly ('top' | 'right' | 'bottom' | 'left')[]): number {
  const style = getComputedStyle(document.documentElement)
  return sides.reduce((all, side) => all + (Number.parseFloat(style.getPropertyValue(`--safe-${side}`)) || 0), 0)
}

export const roomNow = (): Area => ({
  width: innerWidth - safeAt('left', 'right'),
  height: innerHeight - safeAt('top', 'bottom') - TASKBAR,
  phone: isPhone(),
})

function subscribe(listener: () => void): () => void {
  window.addEventListener('resize', listener)
  return () => window.removeEventListener('resize', listener)
}

/** Whether the screen is as narrow as a phone's. */
export const useIsPhone = (): boolean => useSyncExternalStore(subscribe, isPhone)
