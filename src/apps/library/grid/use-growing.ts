import { startTransition, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'

/** How many more items are drawn each time: about as many as a phone shows at once. */
const STEP = 12
/** How long to wait before drawing more. This is longer than the time between two typed letters. */
const PAUSE_MS = 150

/**
 * Returns how many items of a long list to draw. The number grows bit by bit, so that the first items appear at once
 * and typing is not held up.
 */
export function useGrowing(list: readonly unknown[], most: number): number {
  const [grown, setGrown] = useState({ list, to: STEP })
  const to = grown.list === list ? grown.to : STEP
  const isDone = to >= Math.min(most, list.length)
  useEffect(() => {
    if (!isDone) return later(PAUSE_MS, () => startTransition(() => setGrown({ list, to: to + STEP })))
  }, [isDone, list, to])
  return Math.min(to, most)
}
