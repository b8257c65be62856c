// Finds free cells in a room, and free places on its walls.
import { hasWallsBeside, insideOf } from '../ground/carve.ts'
import { cellKey, DIRECTIONS, type Grid, keyX, keyY, toWorld } from '../ground/grid.ts'
import type { MazeRoom, WallSpot } from '../types.ts'

const spotKey = ({ gx, gy, dx, dy }: WallSpot): string => `${gx},${gy},${dx},${dy}`

export class Places {
  /**
   * Cells that count as taken. They have a pool, a hurdle or decor, or something that players must be able to reach: a
   * key, a switch or a teleporter.
   */
  readonly reserved = new Set<number>()
  /** Cells in front of a torch. */
  readonly torchlit = new Set<number>()
  private readonly walls = new Set<string>()

  constructor(private readonly grid: Grid) {}

  /**
   * Returns the first suitable cell in a room; null if there is none. The search begins at the position (`u`, `v`),
   * each from 0 to 1, and goes through the room row by row.
   */
  cellFrom(room: MazeRoom, u: number, v: number, fits: (gx: number, gy: number) => boolean): number | null {
    const { width, depth } = insideOf(room)
    const count = width * depth
    if (width < 1 || depth < 1) return null
    const first = Math.min(depth - 1, Math.floor(v * depth)) * width + Math.min(width - 1, Math.floor(u * width))
    for (let step = 0; step < count; step++) {
      const at = (first + step) % count
      const gx = room.x0 + 1 + (at % width)
      const gy = room.y0 + 1 + Math.floor(at / width)
      if (fits(gx, gy)) return cellKey(gx, gy)
    }
    return null
  }

  /**
   * Whether something can be placed in a cell. The cell where players start is never free. A free cell may still
   * contain a barrel or a crate.
   */
  isFree(room: MazeRoom, gx: number, gy: number): boolean {
    return this.grid.isOpen(gx, gy) && !this.reserved.has(cellKey(gx, gy)) && (gx !== room.ox || gy !== room.oy)
  }

  /** Whether a cell is next to a doorway or a plank, so that people have to walk over it. */
  isOnTheWay({ x0, y0, x1, y1 }: MazeRoom, gx: number, gy: number): boolean {
    return DIRECTIONS.some(([dx, dy]) => {
      const x = gx + dx
      const y = gy + dy
      const isDoorway = (x === x0 || x === x1 || y === y0 || y === y1) && this.grid.isOpen(x, y)
      return isDoorway || this.grid.at(x, y).bridge === true
    })
  }

  /** The place of something that stands in the middle of a cell. */
  placed({ d }: MazeRoom, key: number): { height: number; x: number; z: number; lift: number } {
    return { height: d.height, x: toWorld(keyX(key)), z: toWorld(keyY(key)), lift: this.grid.atKey(key).lift }
  }

  /** The free places on a room's walls; the middles of its sides are left to the torches. */
  wallSpots({ x0, y0, x1, y1 }: MazeRoom): WallSpot[] {
    const midX = Math.floor((x0 + x1) / 2)
    const midY = Math.floor((y0 + y1) / 2)
    const spots: WallSpot[] = []
    const offer = (gx: number, gy: number, dx: number, dy: number) => {
      const spot = { gx, gy, dx, dy }
      if (this.isWallFree(spot)) spots.push(spot)
    }
    for (let x = x0 + 1; x < x1; x++) if (x !== midX) offer(x, y0 + 1, 0, -1)
    for (let y = y0 + 1; y < y1; y++) {
      if (y === midY) continue
      offer(x0 + 1, y, -1, 0)
      offer(x1 - 1, y, 1, 0)
    }
    for (let x = x0 + 1; x < x1; x++) if (x !== midX) offer(x, y1 - 1, 0, 1)
    return spots
  }

  /**
   * Whether something can hang at this place. There must be a solid wall without a doorway next to it, and nothing may
   * hang there yet.
   */
  isWallFree(spot: WallSpot): boolean {
    const { dx, dy } = spot
    const gx = spot.gx + dx
    const gy = spot.gy + dy
    const { wall, secret } = this.grid.at(gx, gy)
    return wall && !secret && hasWallsBeside(this.grid, { gx, gy, dx, dy }) && !this.isTaken(spot)
  }

  isTaken(spot: WallSpot): boolean {
    return this.walls.has(spotKey(spot))
  }

  take(spot: WallSpot): void {
    this.walls.add(spotKey(spot))
  }
}
