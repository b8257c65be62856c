// The room for windows: the whole screen except the taskbar. A phone shows one window at a time.
import { useSyncExternalStore } from 'react'
import type { Area } from './window-list.ts'

const PHONE_BELOW = 720
const TASKBAR = 34

const isPhone = (): boolean => innerWidth < PHONE_BELOW

export const roomNow = (): Area => ({ width: innerWidth, height: innerHeight - TASKBAR, phone: isPhone() })

function subscribe(listener: () => void): () => void {
  window.addEventListener('resize', listener)
  return () => window.removeEventListener('resize', listener)
}

/** Whether the screen is as narrow as a phone's. */
export const useIsPhone = (): boolean => useSyncExternalStore(subscribe, isPhone)
