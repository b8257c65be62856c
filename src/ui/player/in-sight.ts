// Whether the screen already shows what plays, with buttons of its own. If so, the phone's strip would only repeat it.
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

export const useStageInSight = (): boolean => useSyncExternalStore(listeners.subscribe, () => inSight.size > 0)
