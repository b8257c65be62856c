// A finger turns the map, zooming goes towards whatever lies under the pointer, and a tap enters a cluster.

import { clamp } from '#common/numbers.ts'
import { lerp } from '../numbers.ts'
import type { Star } from './level.ts'
import { page } from './page.ts'
import { namedAt } from './sky/names.ts'
import { go, showWhole, up } from './travel.ts'
import { camera, panBy, screen, stopGlide, view, zoom, zoomBy } from './view.ts'
import { hideFailure, hideHint } from './words/notices.ts'
import { closePanel, light, openPanel, placeTip } from './words/panel.ts'

const TURN_RATE = 0.0062

/**
 * Returns the star nearest to a point; null if none is near. Distance counts less for a large star, so it usually wins
 * over a speck behind it.
 */
function pick(x: number, y: number, slop = 0, isMeant = (_: Star) => true): Star | null {
  const { level } = view
  let best = 1
  let found: Star | null = null
  for (let i = (level?.order.length ?? 0) - 1; i >= 0; i--) {
    const star = level?.order[i]
    if (!star || star.seen < 0.25 || !isMeant(star)) continue
    const share = Math.hypot(star.sx - x, star.sy - y) / (Math.max(10, 1.35 * star.radius + 5) + slop)
    if (share < best) [best, found] = [share, star]
  }
  return found
}

/**
 * Returns the star right under a tap. If there is none, returns the star whose name was tapped or, failing that, a star
 * close by.
 */
function tapped(x: number, y: number, slop: number): Star | null {
  // A thumb on a cluster means the cluster, not a speck in front of it. To hit the speck, people can zoom in.
  const cluster = slop > 0 ? pick(x, y, 0, ({ isCluster }) => isCluster) : null
  if (cluster) return cluster
  const star = pick(x, y, slop)
  const isOn = star && Math.hypot(star.sx - x, star.sy - y) <= star.radius
  return isOn ? star : (namedAt(x, y) ?? star)
}

const held = new Map<number, { x: number; y: number }>()
let gesture: {
  mode: 'turn' | 'slide' | 'pinch'
  moved: number
  began: number
  last: number
  gap: number
  x: number
  y: number
} | null = null
let mouse: { x: number; y: number } | null = null
let lastTap = { at: 0, x: 0, y: 0 }
let leaveForWhole = () => {}

function touched() {
  view.idle = 0
  hideHint(true)
}

function midpoint() {
  const [a = { x: 0, y: 0 }, b = a] = [...held.values()]
  return { gap: Math.hypot(a.x - b.x, a.y - b.y) || 1, x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }
}

function onDown(event: PointerEvent) {
  if (event.button > 2) return
  page.canvas.setPointerCapture(event.pointerId)
  held.set(event.pointerId, { x: event.clientX, y: event.clientY })
  touched()
  const isPinch = held.size === 2
  if (held.size > 2) return
  const mode = isPinch ? 'pinch' : event.button > 0 || event.shiftKey ? 'slide' : 'turn'
  gesture = { mode, moved: isPinch ? 99 : 0, began: event.timeStamp, last: event.timeStamp, ...midpoint() }
  camera.yawSpeed = camera.pitchSpeed = 0
  if (isPinch) startDrag()
}

function startDrag() {
  view.isDragged = true
  light(null)
}

function onMove(event: PointerEvent) {
  if (event.pointerType !== 'touch') mouse = { x: event.clientX, y: event.clientY }
  const at = held.get(event.pointerId)
  if (!at || !gesture) return
  const dx = event.clientX - at.x
  const dy = event.clientY - at.y
  Object.assign(at, { x: event.clientX, y: event.clientY })
  touched()
  if (gesture.mode === 'pinch') return pinch(gesture)
  gesture.moved += Math.abs(dx) + Math.abs(dy)
  if (gesture.moved < 5) return
  if (!view.isDragged) startDrag()
  if (gesture.mode === 'slide') {
    stopGlide()
    panBy(dx, dy)
  } else {
    const since = Math.max(8, event.timeStamp - gesture.last) / 1000
    camera.yaw += dx * TURN_RATE
    camera.pitch = clamp(camera.pitch - dy * TURN_RATE, -1.5, 1.5)
    camera.yawSpeed = lerp(camera.yawSpeed, clamp((dx * TURN_RATE) / since, -5.5, 5.5), 0.6)
    camera.pitchSpeed = lerp(camera.pitchSpeed, clamp((-dy * TURN_RATE) / since, -5.5, 5.5), 0.6)
  }
  gesture.last = event.timeStamp
}

function pinch(own: NonNullable<typeof gesture>) {
  if (held.size !== 2) return
  const now = midpoint()
  // The fingers may still be moving while the map flies into a cluster. The new level must not jump to catch up.
  if (view.isTravelling) return void Object.assign(own, now)
  stopGlide()
  const factor = own.gap / now.gap
  Object.assign(zoom, { star: pick(now.x, now.y, 30), direction: factor < 1 ? -1 : 1, pending: 0 })
  zoomBy(factor, now.x, now.y, zoom.star, leaveForWhole)
  panBy(now.x - own.x, now.y - own.y)
  Object.assign(own, now)
}

function onUp(event: PointerEvent) {
  if (!held.delete(event.pointerId) || !gesture) return
  // After a third finger has lifted, go on pinching from where the other two are now.
  if (held.size === 2) Object.assign(gesture, midpoint())
  if (held.size === 1) gesture = { ...gesture, mode: 'turn', moved: 99 }
  if (held.size) return
  const { moved, began, last } = gesture
  gesture = null
  view.isDragged = false
  if (event.type === 'pointerup' && moved < 6 && event.timeStamp - began < 700 && event.button === 0) tap(event)
  else if (event.timeStamp - last > 90) camera.yawSpeed = camera.pitchSpeed = 0
}

function tap({ clientX: x, clientY: y, pointerType, timeStamp }: PointerEvent) {
  if (!view.level || view.isTravelling) return
  const star = tapped(x, y, pointerType === 'touch' ? 12 : 0)
  if (star?.isCluster && star.at) return go(star.at, { into: star })
  if (star) return openPanel(star)
  const isSecond = timeStamp - lastTap.at < 330 && Math.hypot(x - lastTap.x, y - lastTap.y) < 30
  lastTap = { at: isSecond ? 0 : timeStamp, x, y }
  if (isSecond) showWhole()
  else closePanel()
}

function onWheel(event: WheelEvent) {
  event.preventDefault()
  if (!view.level || view.isTravelling) return
  touched()
  stopGlide()
  const pixels = event.deltaY * ([1, 16, screen.H][event.deltaMode] ?? 1)
  const change = clamp(pixels * (event.ctrlKey ? 0.012 : 0.0019), -0.9, 0.9)
  zoomSoon(change, event.clientX, event.clientY, pick(event.clientX, event.clientY, 26))
}

function zoomSoon(change: number, x: number, y: number, star: Star | null) {
  Object.assign(zoom, { pending: clamp(zoom.pending + change, -2.5, 2.5), x, y, star, direction: Math.sign(change) })
}

export function zoomByKey(direction: number) {
  if (!view.level || view.isTravelling) return
  touched()
  stopGlide()
  zoomSoon(0.42 * direction, screen.cx, screen.cy, null)
}

/** Enters a cluster once the user has zoomed in on it far enough. */
export function fallIn() {
  const { star, direction, pending } = zoom
  // Clear the direction only now that it has been read: a pinch leaves nothing pending, but may enter a cluster, too.
  if (pending === 0) zoom.direction = 0
  if (view.isTravelling || view.grow < 1 || direction >= 0 || !star?.isCluster || !star.at || star.seen < 0.2) return
  if (star.radius >= 0.15 * Math.min(screen.W, screen.H)) go(star.at, { into: star })
}

/**
 * Marks the star under the mouse, unless one is marked with the keyboard. Call this in every frame: the map turns by
 * itself, so another star may come under the mouse.
 */
export function lightStar() {
  const isKeyed = view.isKeyed && !view.isTravelling
  if (!isKeyed) light(pointedStar())
  const { hovered } = view
  if (!hovered) return
  if (isKeyed) placeTip(hovered.sx, hovered.sy)
  else if (mouse) placeTip(mouse.x, mouse.y)
}

function pointedStar(): Star | null {
  if (!view.level || view.isTravelling || view.isDragged || !mouse || !page.failure.hidden) return null
  return pick(mouse.x, mouse.y)
}

const KEYS: Readonly<Record<string, () => void>> = {
  Escape: () => (view.chosen ? closePanel() : page.failure.hidden ? up() : hideFailure()),
  Backspace: up,
  ArrowLeft: () => (camera.yawSpeed = -1.3),
  ArrowRight: () => (camera.yawSpeed = 1.3),
  ArrowUp: () => (camera.pitchSpeed = 1),
  ArrowDown: () => (camera.pitchSpeed = -1),
  '+': () => zoomByKey(-1),
  '=': () => zoomByKey(-1),
  '-': () => zoomByKey(1),
  _: () => zoomByKey(1),
  0: showWhole,
  Home: showWhole,
}

export function startTouch(toWhole: () => void) {
  leaveForWhole = toWhole
  const { canvas } = page
  canvas.addEventListener('pointerdown', onDown)
  canvas.addEventListener('pointermove', onMove)
  canvas.addEventListener('pointerup', onUp)
  canvas.addEventListener('pointercancel', onUp)
  canvas.addEventListener('pointerleave', ({ pointerType }) => {
    if (pointerType !== 'touch') mouse = null
  })
  canvas.addEventListener('wheel', onWheel, { passive: false })
  canvas.addEventListener('contextmenu', (event) => event.preventDefault())
  document.addEventListener('keydown', (event) => {
    const act = KEYS[event.key]
    if (!act || event.ctrlKey || event.metaKey || event.altKey) return
    if (event.key.startsWith('Arrow')) touched()
    if (event.target === document.body || event.key === 'Backspace') event.preventDefault()
    act()
  })
}
