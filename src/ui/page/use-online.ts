import { useSyncExternalStore } from 'react'

function subscribe(listener: () => void): () => void {
  window.addEventListener('online', listener)
  window.addEventListener('offline', listener)
  return () => {
    window.removeEventListener('online', listener)
    window.removeEventListener('offline', listener)
  }
}

/** Whether the device is connected to a network at all. The internet behind it may still not answer. */
export const useOnline = (): boolean => useSyncExternalStore(subscribe, () => navigator.onLine !== false)
