// The camera of the view from above. It shows one area, and glides to the next when the player walks there.
import { smoothstep } from '../top/names.ts'
import type { TopCamera } from '../top/state.ts'
import type { Area, Bounds } from './areas.ts'

const GLIDES = 0.38
const SHAKES = 0.09

/** The size of the canvas without the strip for the status bar, in CSS pixels. */
export interface Room {
  readonly width: number
  readonly height: number
}

/** What the camera shows: the middle of the view in cells, and the size of a cell (`tile`) in CSS pixels. */
interface Look {
  readonly cx: number
  readonly cy: number
  readonly tile: number
}

const between = (a: number, b: number, part: number): number => a + (b - a) * part

/**
 * Returns the middle of the view along one axis. An area that fits on the screen is centred. In a larger one, the
 * camera follows the player, but stops at the area's edges.
 */
function centre(first: number, last: number, own: number, fits: number): number {
  if (last - first + 1 <= fits) return (first + last) / 2
  return Math.min(last + 0.5 - fits / 2, Math.max(first - 0.5 + fits / 2, own))
}

/**
 * Returns the part of the maze to show for an area. Large areas are cut off, because people would be tiny if the whole
 * area were shown. On a tall screen, this also happens to smaller areas.
 */
export function lookAt({ x0, y0, x1, y1 }: Bounds, x: number, z: number, { width, height }: Room): Look {
  const across = width / (x1 - x0 + 1)
  const down = height / (y1 - y0 + 1)
  const whole = height > width ? Math.max(across, down) : Math.min(across, down)
  const least = Math.min(width, height)
  const tile = Math.max(least / 12, Math.min(least / 5.4, whole))
  return { tile, cx: centre(x0, x1, x, width / tile), cy: centre(y0, y1, z, height / tile) }
}

/** The visible cells, and at least one more on each side. */
const cellsOf = ({ cx, cy, tile }: Look, { width, height }: Room): Bounds => ({
  x0: Math.floor(cx - width / 2 / tile) - 1,
  x1: Math.ceil(cx + width / 2 / tile) + 1,
  y0: Math.floor(cy - height / 2 / tile) - 1,
  y1: Math.ceil(cy + height / 2 / tile) + 1,
})

const both = (a: Bounds, b: Bounds): Bounds => ({
  x0: Math.min(a.x0, b.x0),
  x1: Math.max(a.x1, b.x1),
  y0: Math.min(a.y0, b.y0),
  y1: Math.max(a.y1, b.y1),
})

export interface Seen extends TopCamera {
  /** The size of a cell after the camera's movement, in CSS pixels. */
  readonly goal: number
  /** All cells that are visible now or will be when the camera has stopped. */
  readonly cells: Bounds
}

export class Camera {
  private key = ''
  private last: Look | null = null
  private glide: { readonly from: Look; readonly at: number } | null = null

  /** `shake` is from 0 to 1; `sharpness` is the number of canvas pixels for each CSS pixel. */
  step(area: Area, x: number, z: number, room: Room, time: number, shake: number, sharpness: number): Seen {
    const goal = lookAt(area, x, z, room)
    if (this.last && this.key !== area.key) this.glide = { from: this.last, at: time }
    this.key = area.key
    const part = this.glide ? (time - this.glide.at) / GLIDES : 1
    if (part >= 1) this.glide = null
    const { from } = this.glide ?? { from: goal }
    const s = smoothstep(part)
    const now = {
      cx: between(from.cx, goal.cx, s),
      cy: between(from.cy, goal.cy, s),
      tile: between(from.tile, goal.tile, s),
    }
    this.last = now
    const off = () => (shake > 0 ? (Math.random() - 0.5) * shake * shake * now.tile * SHAKES : 0)
    // Round to whole pixels, or the ground would flicker while it scrolls.
    const sharp = (at: number) => Math.round(at * sharpness) / sharpness
    return {
      ox: sharp(room.width / 2 - now.cx * now.tile + off()),
      oy: sharp(room.height / 2 - now.cy * now.tile + off()),
      tile: now.tile,
      goal: goal.tile,
      cells: both(cellsOf(now, room), cellsOf(goal, room)),
    }
  }
}
