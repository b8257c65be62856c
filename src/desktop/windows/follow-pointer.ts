// Moving and sizing a window with the pointer. The element follows by itself; the list hears of it at the end.
import type { PointerEvent as PressEvent } from 'react'

interface Gesture<Place> {
  /** What moves with the pointer. */
  element: HTMLElement
  /** Where the window is when the pointer went so far. */
  to: (dx: number, dy: number) => Place
  /** Puts it there on the screen. */
  show: (place: Place) => void
  onEnd: (place: Place) => void
  /** So far a press may wander and still be a click. */
  steady?: number
}

const STEADY_PX = 3

/** Follows the pointer from its press to its end. */
export function followPointer<Place>(
  press: PressEvent<HTMLElement>,
  { element, to, show, onEnd, steady = STEADY_PX }: Gesture<Place>,
): void {
  if (press.button !== 0) return
  press.preventDefault()
  // From the first moment, or a page inside a window takes a quick pointer away. What was pressed keeps its clicks.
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
