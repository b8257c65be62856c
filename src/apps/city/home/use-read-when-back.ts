import { type RefObject, useEffect, useEffectEvent } from 'react'
import { followSight } from '#ui/page/follow-sight.ts'

/** Calls `again` whenever the user comes back to `page`, because apps stay open for days. */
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
    // On a phone, the home key hides the whole app.
    const show = () => {
      if (!document.hidden && shown.checkVisibility()) read()
    }
    document.addEventListener('visibilitychange', show)
    // On a desktop, this app may stay in sight while the user works in another one. The mouse then tells when they come
    // back.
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
