// Drags an icon over the desktop. This moves the element itself; React only hears of it when the icon is dropped.
import type { PointerEvent as PressEvent } from 'react'
import { later } from '#common/clock.ts'
import type { Place } from './places.ts'

/** A press that moves fewer pixels than this is still a click. */
const STEADY_PX = 5

interface Drag {
  /** The icon's place before it was dragged. */
  from: Place
  /** Keeps a place inside the desktop. */
  clamp: (place: Place) => Place
  /** Whether the icon may be dropped on the one with this id. */
  takes: (id: string) => boolean
  /**
   * Called after a real move: where the icon was dropped, and the id of the other icon that it was dropped on, if any.
   */
  onDrop: (at: Place, target: string | null) => void
}

/** The other icon under the pointer, if there is one. */
function iconUnder(event: PointerEvent, dragged: Element): HTMLElement | undefined {
  const hit = document.elementsFromPoint(event.clientX, event.clientY)
  return hit
    .map((element) => element.closest<HTMLElement>('[data-id]'))
    .find((icon): icon is HTMLElement => icon !== null && icon !== dragged)
}

/**
 * Follows the pointer from the press until it is released. Only the left mouse button and a pen drag an icon; a touch
 * does not.
 */
export function dragIcon(press: PressEvent<HTMLElement>, { from, clamp, takes, onDrop }: Drag): void {
  if (press.pointerType === 'touch' || press.button !== 0) return
  const icon = press.currentTarget
  const desk = icon.parentElement
  const start = { x: press.clientX, y: press.clientY }
  let place = from
  let moved = false
  let target: HTMLElement | null = null

  const mark = (next: HTMLElement | null) => {
    if (next === target) return
    if (target) delete target.dataset.target
    if (next) next.dataset.target = ''
    target = next
  }
  const onMove = (event: PointerEvent) => {
    const way = { x: event.clientX - start.x, y: event.clientY - start.y }
    if (!moved && Math.abs(way.x) < STEADY_PX && Math.abs(way.y) < STEADY_PX) return
    if (!moved) {
      moved = true
      icon.dataset.dragged = ''
      if (desk) desk.dataset.dragging = ''
    }
    place = clamp({ x: from.x + way.x, y: from.y + way.y })
    icon.style.translate = `${place.x - from.x}px ${place.y - from.y}px`
    const under = iconUnder(event, icon)
    mark(under && takes(under.dataset.id ?? '') ? under : null)
  }
  const onEnd = () => {
    icon.removeEventListener('pointermove', onMove)
    icon.removeEventListener('pointerup', onEnd)
    icon.removeEventListener('pointercancel', onEnd)
    const dropped = target?.dataset.id ?? null
    mark(null)
    if (!moved) return
    delete icon.dataset.dragged
    if (desk) delete desk.dataset.dragging
    icon.style.translate = ''
    // The click at the end of a move must not open the app.
    icon.addEventListener('click', swallow, { capture: true, once: true })
    later(0, () => icon.removeEventListener('click', swallow, true))
    onDrop(place, dropped)
  }
  icon.setPointerCapture(press.pointerId)
  icon.addEventListener('pointermove', onMove)
  icon.addEventListener('pointerup', onEnd)
  icon.addEventListener('pointercancel', onEnd)
}

const swallow = (event: Event) => {
  event.stopPropagation()
  event.preventDefault()
}
