import { type RefObject, useEffect, useRef } from 'react'

/**
 * Gives the focus to the window that comes to the front. When all windows are closed or minimised, the focus goes back
 * to where it was before. If the focused element is hidden when the desktop appears, `desktop` takes the focus.
 */
export function useWindowFocus(top: number | undefined, shown: boolean, desktop: RefObject<HTMLElement | null>): void {
  const before = useRef<HTMLElement | null>(null)
  const last = useRef<number | undefined>(undefined)
  useEffect(() => {
    if (!shown || last.current === top) return
    const { activeElement } = document
    const frame = top === undefined ? before.current : document.querySelector<HTMLElement>(`[data-window="${top}"]`)
    if (last.current === undefined && activeElement instanceof HTMLElement) before.current = activeElement
    last.current = top
    if (!frame?.contains(activeElement)) frame?.focus({ preventScroll: true })
  }, [top, shown])

  useEffect(() => {
    const { activeElement } = document
    if (shown && !activeElement?.checkVisibility({ visibilityProperty: true })) desktop.current?.focus()
  }, [shown, desktop])
}
