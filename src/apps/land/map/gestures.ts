// Turns what fingers and the mouse do into views of the map: drag, pinch, tap.
import { type Camera, cameraOf, type MapSize, type Point, toWorld, type View, zoomed } from './camera.ts'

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
  /** The land in the middle between the two fingers. */
  readonly keep: Point
}

interface Drag {
  readonly from: Point
  readonly x: number
  readonly y: number
  moved: boolean
}

const between = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Turns presses and moves into views. Points are in the map's pixels. */
export class Gestures {
  readonly #down = new Map<number, Point>()
  #drag: Drag | null = null
  #pinch: Pinch | null = null
  /** Set after a pinch, so that lifting the fingers one by one does not count as a tap. */
  #pinched = false

  get isDragging(): boolean {
    return this.#drag?.moved === true
  }

  get isIdle(): boolean {
    return this.#down.size === 0
  }

  press(id: number, at: Point, { view, size, world }: Stage): void {
    this.#down.set(id, at)
    const [first, second] = [...this.#down.values()]
    const camera: Camera = cameraOf(view, world)
    if (this.#down.size === 1) {
      this.#pinched = false
      this.#drag = { from: at, x: camera.cx - 0.5, y: camera.cy - 0.5, moved: false }
    } else if (this.#down.size === 2 && first && second) {
      this.#drag = null
      this.#pinched = true
      const distance = Math.hypot(first.x - second.x, first.y - second.y) || 1
      this.#pinch = { distance, cell: camera.cell, keep: toWorld(camera, size, between(first, second)) }
    }
  }

  /** The view after the move; null if nothing changes. */
  move(id: number, at: Point, { view, size, world }: Stage): View | null {
    if (!this.#down.has(id)) return null
    this.#down.set(id, at)
    if (this.#pinch) {
      const [first, second, ...others] = [...this.#down.values()]
      if (!first || !second || others.length > 0) return null
      const { cell, distance, keep } = this.#pinch
      const wanted = (cell * Math.hypot(first.x - second.x, first.y - second.y)) / distance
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

  /** Ends a press; returns whether it was a tap. */
  release(id: number): boolean {
    this.#down.delete(id)
    if (this.#pinch) {
      if (this.#down.size < 2) this.#pinch = null
      return false
    }
    const drag = this.#drag
    this.#drag = null
    return drag !== null && !drag.moved && !this.#pinched
  }

  cancel(id: number): void {
    this.release(id)
    this.#drag = null
  }
}
