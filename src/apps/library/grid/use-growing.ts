import { startTransition, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'

/** As many as a phone shows at once. */
const STEP = 12
/** Longer than from one typed letter to the next. */
const PAUSE_MS = 150

/** Draws a long list piece by piece, so that the first are there at once and a letter typed meanwhile is not held up. */
export function useGrowing(list: readonly unknown[], most: number): number {
  const [grown, setGrown] = useState({ list, to: STEP })
  const to = grown.list === list ? grown.to : STEP
  const isDone = to >= Math.min(most, list.length)
  useEffect(() => {
    if (!isDone) return later(PAUSE_MS, () => startTransition(() => setGrown({ list, to: to + STEP })))
  }, [isDone, list, to])
  return Math.min(to, most)
}
