import { useEffect, useRef } from 'react'
import { later } from '#common/clock.ts'

/** Runs tasks after a while, unless the screen is gone by then. */
export function useLater(): (ms: number, task: () => void) => void {
  const waiting = useRef<(() => void)[]>([])
  useEffect(
    () => () => {
      for (const stop of waiting.current.splice(0)) stop()
    },
    [],
  )
  return (ms, task) => void waiting.current.push(later(ms, task))
}
