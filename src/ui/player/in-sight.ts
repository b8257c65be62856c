// Whether what plays is on the screen anyway, with keys of its own: the phone's strip would only say it again.
import { type RefObject, useEffect, useSyncExternalStore } from 'react'
import { followSight } from '../page/follow-sight.ts'

const inSight = new Set<Element>()
const listeners = new Set<() => void>()

function mark(place: Element, isInSight: boolean): void {
  if (isInSight) inSight.add(place)
  else inSight.delete(place)
  for (const listener of [...listeners]) listener()
}

/** Says that this element shows what plays, for as long as it is there. */
export function useAsStage(place: RefObject<Element | null>): void {
  useEffect(() => {
    const element = place.current
    if (!element) return
    const stop = followSight(element, (isInSight) => mark(element, isInSight))
    return () => {
      stop()
      mark(element, false)
    }
  }, [place])
}

function follow(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export const useStageInSight = (): boolean => useSyncExternalStore(follow, () => inSight.size > 0)
