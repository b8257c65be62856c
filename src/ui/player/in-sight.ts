// Whether a part of the screen already shows what plays, with buttons for it. The strip at the bottom of a phone is
// then not needed.
import { type RefObject, useEffect, useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import { followSight } from '../page/follow-sight.ts'

const inSight = new Set<Element>()
const listeners = newListeners()

function mark(place: Element, isInSight: boolean): void {
  if (isInSight) inSight.add(place)
  else inSight.delete(place)
  listeners.tell()
}

/** Call this for an element with the player's buttons or video. While it is in sight, the strip is hidden. */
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

export const useStageInSight = (): boolean => useSyncExternalStore(listeners.subscribe, () => inSight.size > 0)
