import { type RefObject, useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'

const LOOK_MS = 1000
/** The points of the view that are tested: the middle, and one near each corner. */
const SPOTS = [
  [0.5, 0.5],
  [0.03, 0.03],
  [0.97, 0.03],
  [0.03, 0.97],
  [0.97, 0.97],
] as const
const WINDOW = '[data-window]'

/**
 * Whether other windows cover the whole view. A dialog doesn't count, because the world can still be seen behind it.
 */
function isCovered(element: HTMLElement, { left, top, width, height }: DOMRect): boolean {
  const own = element.closest(WINDOW)
  if (!own) return false
  return SPOTS.every(([x, y]) => {
    const front = document.elementFromPoint(left + x * width, top + y * height)?.closest(WINDOW)
    return front != null && front !== own
  })
}

function isSeen(element: HTMLElement | null): boolean {
  if (element === null || document.hidden) return false
  const box = element.getBoundingClientRect()
  return box.width > 0 && getComputedStyle(element).visibility !== 'hidden' && !isCovered(element, box)
}

/** Whether a world is on screen. Only returns false after the world has been out of sight for `ms`. */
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
    // A minimised window has no size, so look again when the size changes.
    const sizes = new ResizeObserver(look)
    if (element.current) sizes.observe(element.current)
    return () => {
      stop()
      document.removeEventListener('visibilitychange', look)
      sizes.disconnect()
    }
  }, [element, ms])
  return shown
}
