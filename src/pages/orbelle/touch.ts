// One finger drags the map; two fingers, the wheel and keys zoom it; a tap chooses a circle.
import { startPulling } from '../pull-down.ts'
import { pageAddress } from '../reader.ts'
import { namedAt } from './names.ts'
import { page } from './page.ts'
import { choose, hover } from './panel.ts'
import { circleAt, panBy, show, view, zoomAt } from './view.ts'

/**
 * Turns pointer, wheel, key and button events into calls that move the view or choose a circle.
 * `held` keeps the last position of each pointer that is down: with one, a move pans by the
 * difference; with more, it zooms by the change in `gap`. `moved` adds up the movement since the
 * latest press, which tells a tap from a drag when the last pointer lifts.
 */
const DRAG_FROM_PIXELS = 6

const held = new Map<number, { x: number; y: number }>()
let moved = 0
let gap = 0

const between = () => {
  // With a single pointer, `b` falls back to `a`. The distance is then 0, and `|| 1` keeps `gap`
  // usable as a divisor.
  const [a = { x: 0, y: 0 }, b = a] = [...held.values()]
  return { gap: Math.hypot(a.x - b.x, a.y - b.y) || 1, x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }
}

function zoomedAt(factor: number, x?: number, y?: number) {
  page.hint.classList.add('gone')
  zoomAt(factor, x, y)
}

function onDown(event: PointerEvent) {
  page.canvas.setPointerCapture(event.pointerId)
  held.set(event.pointerId, { x: event.clientX, y: event.clientY })
  moved = 0
  gap = between().gap
}

function onMove({ pointerId, clientX: x, clientY: y }: PointerEvent) {
  const own = held.get(pointerId)
  if (!own) return hover(circleAt(x, y), x, y)
  const dx = x - own.x
  const dy = y - own.y
  Object.assign(own, { x, y })
  if (held.size > 1) {
    const now = between()
    // If the fingers go from 100 to 120 pixels apart, the map grows by 1.2 around the point midway
    // between them.
    zoomedAt(now.gap / gap, now.x, now.y)
    gap = now.gap
    // One pinch step already exceeds the limit of 6, so lifting the fingers afterwards doesn't
    // count as a tap.
    moved += 10
    return
  }
  panBy(dx, dy)
  moved += Math.abs(dx) + Math.abs(dy)
}

/** Forgets a finger that has left the map. Returns whether it was on the map before. */
function lift({ pointerId }: PointerEvent): boolean {
  const wasHeld = held.delete(pointerId)
  // If one of three fingers has left, go on pinching from where the other two are now.
  gap = between().gap
  return wasHeld
}

function onUp(event: PointerEvent) {
  const { clientX, clientY } = event
  // `lift` has to run first: it removes this pointer, so `held.size` then counts only the others.
  if (!lift(event) || held.size || moved >= DRAG_FROM_PIXELS) return
  // Names come first because the name of a page is written below its circle.
  choose(namedAt(clientX, clientY) ?? circleAt(clientX, clientY))
}

const leave = () => location.assign(pageAddress('sumaris'))

const KEYS: Readonly<Record<string, () => void>> = {
  Escape: () => (view.chosen ? choose(null) : leave()),
  '+': () => zoomedAt(1.5),
  '=': () => zoomedAt(1.5),
  '-': () => zoomedAt(1 / 1.5),
  0: () => show(),
}

export function startTouch() {
  const { canvas } = page
  canvas.addEventListener('pointerdown', onDown)
  canvas.addEventListener('pointermove', onMove)
  canvas.addEventListener('pointerup', onUp)
  canvas.addEventListener('pointercancel', lift)
  canvas.addEventListener('pointerleave', () => {
    if (held.size === 0) hover(null)
  })
  const onWheel = (event: WheelEvent) => {
    event.preventDefault()
    // A `deltaY` of -100 zooms in by about 1.2, and 100 zooms out by as much.
    zoomedAt(1.0018 ** -event.deltaY, event.clientX, event.clientY)
  }
  canvas.addEventListener('wheel', onWheel, { passive: false })
  page.closer.addEventListener('click', () => zoomedAt(1.8))
  page.farther.addEventListener('click', () => zoomedAt(1 / 1.8))
  page.all.addEventListener('click', () => {
    choose(null)
    show()
  })
  page.close.addEventListener('click', () => choose(null))
  startPulling(page.panel, () => choose(null))
  addEventListener('keydown', ({ key, ctrlKey, metaKey, altKey }) => {
    if (!ctrlKey && !metaKey && !altKey) KEYS[key]?.()
  })
}
