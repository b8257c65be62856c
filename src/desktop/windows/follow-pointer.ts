// Moves or resizes a window, a widget or the chat's box with the pointer. Until the pointer is released, only the
// element on the page changes.
import type { PointerEvent as PressEvent } from 'react'

interface Gesture<Place> {
  /** The element that moves with the pointer. */
  element: HTMLElement
  /** Returns the element's place after the pointer has moved this far. */
  to: (dx: number, dy: number) => Place
  /** Shows the element at that place. */
  show: (place: Place) => void
  onEnd: (place: Place) => void
  /** A press that moves fewer pixels than this counts as a click. */
  steady?: number
}

const STEADY_PX = 3

/** Follows the pointer from the press until it is released. */
export function followPointer<Place>(
  press: PressEvent<HTMLElement>,
  { element, to, show, onEnd, steady = STEADY_PX }: Gesture<Place>,
): void {
  if (press.button !== 0) return
  press.preventDefault()
  // Capture the pointer. Otherwise, a quick movement could lead it over a page inside a window, and that page would get
  // the pointer's events. The pressed element still gets its clicks.
  if (press.target instanceof Element) press.target.setPointerCapture(press.pointerId)
  const start = { x: press.clientX, y: press.clientY }
  let place: Place | null = null
  const onMove = ({ clientX, clientY }: PointerEvent) => {
    const dx = clientX - start.x
    const dy = clientY - start.y
    if (!place) {
      if (Math.hypot(dx, dy) < steady) return
      element.dataset.dragged = ''
    }
    place = to(dx, dy)
    show(place)
  }
  const onStop = () => {
    window.removeEventListener('pointermove', onMove)
    window.removeEventListener('pointerup', onStop)
    window.removeEventListener('pointercancel', onStop)
    delete element.dataset.dragged
    if (place) onEnd(place)
  }
  window.addEventListener('pointermove', onMove)
  window.addEventListener('pointerup', onStop)
  window.addEventListener('pointercancel', onStop)
}
