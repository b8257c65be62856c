// Moves and zooms the map with fingers and the mouse, and recognises taps.
import { cameraOf, type MapSize, type Point, toWorld, type View, zoomed } from './camera.ts'

/** A finger that moves less than this is still tapping. */
const DRAG_PIXELS = 5

interface Stage {
  readonly view: View
  readonly size: MapSize
  readonly world: number
}

interface Pinch {
  readonly distance: number
  readonly cell: number
  /** The place on the land that was between the two fingers when the pinch began. */
  readonly keep: Point
}

interface Drag {
  readonly from: Point
  readonly x: number
  readonly y: number
  moved: boolean
}

const between = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })
const apart = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)

function pinchOf([first, second, ...others]: Point[], { view, size, world }: Stage): Pinch | null {
  if (!first || !second || others.length > 0) return null
  const camera = cameraOf(view, world)
  const keep = toWorld(camera, size, between(first, second))
  return { distance: apart(first, second) || 1, cell: camera.cell, keep }
}

/** Follows presses on the map. All points are in pixels of the map. */
export class Gestures {
  readonly #down = new Map<number, Point>()
  #drag: Drag | null = null
  /** The pinch of two fingers; null with fewer or more fingers, and until one of the two moves. */
  #pinch: Pinch | null = null

  get isDragging(): boolean {
    return this.#drag?.moved === true
  }

  get isIdle(): boolean {
    return this.#down.size === 0
  }

  press(id: number, at: Point, { view, world }: Stage): void {
    this.#down.set(id, at)
    this.#pinch = null
    const { cx, cy } = cameraOf(view, world)
    this.#drag = this.#down.size === 1 ? { from: at, x: cx - 0.5, y: cy - 0.5, moved: false } : null
  }

  /** The view after the move; null if nothing changes. */
  move(id: number, at: Point, stage: Stage): View | null {
    if (!this.#down.has(id)) return null
    this.#pinch ??= pinchOf([...this.#down.values()], stage)
    this.#down.set(id, at)
    const { view, size, world } = stage
    const [first, second] = [...this.#down.values()]
    if (this.#pinch && first && second) {
      const { cell, distance, keep } = this.#pinch
      const wanted = (cell * apart(first, second)) / distance
      return zoomed({ view, size, world, wanted, keep, at: between(first, second) })
    }
    const drag = this.#drag
    if (!drag) return null
    const dx = at.x - drag.from.x
    const dy = at.y - drag.from.y
    if (!drag.moved && Math.hypot(dx, dy) < DRAG_PIXELS) return null
    drag.moved = true
    const { cell } = cameraOf(view, world)
    return { ...view, mode: 'region', zoom: cell, x: drag.x - dx / cell, y: drag.y - dy / cell }
  }

  /** Ends a press. Returns whether it was a tap; after a pinch, it never is. */
  release(id: number): boolean {
    this.#down.delete(id)
    this.#pinch = null
    const drag = this.#drag
    this.#drag = null
    return drag !== null && !drag.moved
  }

  cancel(id: number): void {
    this.release(id)
  }
}
