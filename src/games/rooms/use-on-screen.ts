import { type RefObject, useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'

const LOOK_MS = 1000

const isSeen = (element: HTMLElement | null): boolean =>
  element !== null &&
  !document.hidden &&
  element.getBoundingClientRect().width > 0 &&
  getComputedStyle(element).visibility !== 'hidden'

/** Whether a world is still shown: false once it has been out of sight for `ms`, so that it leaves its room. */
export function useOnScreen(element: RefObject<HTMLElement | null>, ms = 5000): boolean {
  const [shown, setShown] = useState(true)
  useEffect(() => {
    let hiddenSince: number | null = null
    const look = () => {
      if (isSeen(element.current)) {
        hiddenSince = null
        setShown(true)
        return
      }
      hiddenSince ??= now()
      if (now() - hiddenSince >= ms) setShown(false)
    }
    const stop = every(LOOK_MS, look)
    document.addEventListener('visibilitychange', look)
    return () => {
      stop()
      document.removeEventListener('visibilitychange', look)
    }
  }, [element, ms])
  return shown
}
