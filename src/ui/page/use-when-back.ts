import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'

/**
 * How often to try, even if no event says that the network is back. A phone that has signal but no data gets no such
 * event.
 */
const AGAIN_AFTER_MS = 30_000

/**
 * If something has failed, tries it again as soon as the network is back, and every 30 seconds while the page is in
 * sight.
 */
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
