// Decides where the player looks in the view from above: towards the mouse or the last tap, or in the direction of a
// drag.
import { CELL_SIZE, GRID_CENTRE } from '../layout/ground/grid.ts'
import type { TopCamera } from '../top/state.ts'

/** How many seconds the player keeps looking at the pointer, and in the direction of a drag. */
const POINTS = 4
const DRAGS = 1.5
const DRAG_PAUSE_SECONDS = 0.25
const DRAG_PX = 14
const NEAREST = 1.5
/**
 * People are drawn above the cell that they stand on. This share of a cell is added to the pointer's place, so that
 * somebody who points at a body aims at the feet.
 */
const FEET = 0.3

export class Steering {
  private time = 0
  private pointer: { x: number; y: number; at: number } | null = null
  private drag = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY }

  /** `x` and `y` are in CSS pixels of the view. */
  point(x: number, y: number): void {
    this.pointer = { x, y, at: this.time }
  }

  dragBy(dx: number, dy: number): void {
    const { drag, time } = this
    const isNew = time - drag.at > DRAG_PAUSE_SECONDS
    this.drag = { x: (isNew ? 0 : drag.x) + dx, y: (isNew ? 0 : drag.y) + dy, at: time }
    this.pointer = null
  }

  /**
   * Returns the direction in which to look; null if nobody has pointed or dragged lately, or not far enough to tell a
   * direction.
   */
  aim(dt: number, { ox, oy, tile }: TopCamera, player: { readonly x: number; readonly z: number }): number | null {
    this.time += dt
    const { pointer, drag, time } = this
    if (pointer && time - pointer.at <= POINTS) {
      const dx = ((pointer.x - ox) / tile - GRID_CENTRE) * CELL_SIZE - player.x
      const dz = ((pointer.y - oy) / tile + FEET - GRID_CENTRE) * CELL_SIZE - player.z
      if (Math.hypot(dx, dz) > NEAREST) return Math.atan2(-dx, -dz)
    }
    const isDragged = time - drag.at <= DRAGS && Math.hypot(drag.x, drag.y) > DRAG_PX
    return isDragged ? Math.atan2(-drag.x, -drag.y) : null
  }
}
