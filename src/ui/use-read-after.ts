import { useEffect, useEffectEvent } from 'react'
import { later } from '#common/clock.ts'
import { type AppEvents, listen } from '#common/events.ts'

/**
 * Calls `read` when the event comes, and once more after `settleMs`, because the network may need a moment until it
 * lists what was done.
 */
export function useReadAfter(event: keyof AppEvents, read: () => void, settleMs: number): void {
  const again = useEffectEvent(read)
  useEffect(() => {
    let stopWaiting = () => {}
    const stop = listen(event, () => {
      again()
      stopWaiting()
      stopWaiting = later(settleMs, again)
    })
    return () => {
      stop()
      stopWaiting()
    }
  }, [event, settleMs])
}
