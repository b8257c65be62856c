import { type RefObject, useEffect, useEffectEvent } from 'react'
import { followSight } from '#ui/page/follow-sight.ts'

/** Reads again whenever somebody comes back to that part of the page: apps stay open for days. */
export function useReadWhenBack(page: RefObject<HTMLElement | null>, again: () => void): void {
  const read = useEffectEvent(again)
  useEffect(() => {
    const shown = page.current
    if (!shown) return
    let wasAway = false
    const stopLooking = followSight(shown, (isInSight) => {
      if (isInSight && wasAway) read()
      wasAway = !isInSight
    })
    // The phone's home key puts the whole page away.
    const show = () => {
      if (!document.hidden && shown.checkVisibility()) read()
    }
    document.addEventListener('visibilitychange', show)
    // On a desktop both windows stay in sight.
    const enter = ({ pointerType }: PointerEvent) => {
      if (pointerType === 'mouse') read()
    }
    shown.addEventListener('pointerenter', enter)
    return () => {
      stopLooking()
      document.removeEventListener('visibilitychange', show)
      shown.removeEventListener('pointerenter', enter)
    }
  }, [page])
}
