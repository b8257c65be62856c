import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'

/** How often to try anyway: on a phone that has signal but no data, no event tells that the data is back. */
const AGAIN_AFTER_MS = 30_000

/** Tries again after a failure: as soon as the network is back, and now and then while the page is in sight. */
export function useWhenBack(hasFailed: boolean, again: () => void): void {
  const retry = useEffectEvent(again)
  useEffect(() => {
    if (!hasFailed) return
    const back = () => retry()
    window.addEventListener('online', back)
    const stop = every(AGAIN_AFTER_MS, () => document.visibilityState === 'visible' && retry())
    return () => {
      window.removeEventListener('online', back)
      stop()
    }
  }, [hasFailed])
}
