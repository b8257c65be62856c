// The wheel, a trackpad and the keys move and zoom the map.
import type { Spot } from '../projection.ts'
import type { CameraMotion } from './camera-motion.ts'

/** How long after a pinch on a trackpad the map zooms to the nearest of the `ZOOM_STEPS`. */
const REST_MS = 200

/** `at` returns the canvas pixel under the pointer. */
export function wheelOn(
  canvas: HTMLCanvasElement,
  motion: CameraMotion,
  at: (event: MouseEvent) => Spot,
  signal: AbortSignal,
): void {
  let timer = 0
  signal.addEventListener('abort', () => clearTimeout(timer))
  const turn = (event: WheelEvent) => {
    event.preventDefault()
    const anchor = at(event)
    const { deltaX, deltaY, deltaMode, ctrlKey } = event
    if (ctrlKey) {
      motion.tween = null
      motion.zoomBy(Math.exp(-deltaY * 0.012), anchor)
      clearTimeout(timer)
      timer = window.setTimeout(() => motion.settle(anchor), REST_MS)
    } else if (isTrackpad(deltaX, deltaY, deltaMode)) motion.panPage(-deltaX, -deltaY)
    else motion.zoomStep(deltaY < 0 ? 1 : -1, anchor)
  }
  canvas.addEventListener('wheel', turn, { signal, passive: false })
}

/** Tells a trackpad from a mouse wheel, which only turns up and down, in large whole steps. */
const isTrackpad = (deltaX: number, deltaY: number, deltaMode: number): boolean =>
  deltaMode === 0 && Math.abs(deltaY) < 50 && (deltaX !== 0 || !Number.isInteger(deltaY) || Math.abs(deltaY) < 16)

/** How fast the arrow keys and W, A, S and D move the map at first, in page pixels per millisecond. */
const KEY_SPEED = 1.1

const MOVES: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [1, 0],
  a: [1, 0],
  ArrowRight: [-1, 0],
  d: [-1, 0],
  ArrowUp: [0, 1],
  w: [0, 1],
  ArrowDown: [0, -1],
  s: [0, -1],
}
const ZOOMS: Readonly<Record<string, 1 | -1>> = { '+': 1, '=': 1, '-': -1, _: -1 }

export function keysOn(
  canvas: HTMLCanvasElement,
  motion: CameraMotion,
  dpr: () => number,
  cancel: () => void,
  signal: AbortSignal,
): void {
  const press = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    const key = event.key.length === 1 ? event.key.toLowerCase() : event.key
    const move = MOVES[key]
    const zoom = ZOOMS[key]
    if (move) motion.throwBy(move[0] * KEY_SPEED * dpr(), move[1] * KEY_SPEED * dpr())
    else if (zoom) motion.zoomStep(zoom)
    else if (key === 'Escape') cancel()
    else return
    event.preventDefault()
  }
  canvas.addEventListener('keydown', press, { signal })
}
