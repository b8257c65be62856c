// Finds free places in the rooms: cells to stand in, and walls to hang on.
import { hasWallsBeside, insideOf } from '../ground/carve.ts'
import { cellKey, DIRECTIONS, type Grid, keyX, keyY, toWorld } from '../ground/grid.ts'
import type { MazeRoom, WallSpot } from '../types.ts'

const spotKey = ({ gx, gy, dx, dy }: WallSpot): string => `${gx},${gy},${dx},${dy}`

export class Places {
  /**
   * Cells that have a pool, a hurdle or decor, and those that a player must be able to reach, with a key, a switch or a
   * teleporter.
   */
  readonly reserved = new Set<number>()
  /** Cells in front of a torch. */
  readonly torchlit = new Set<number>()
  private readonly walls = new Set<string>()

  constructor(private readonly grid: Grid) {}

  /**
   * Finds the first cell inside the room that fits; null if none does. The search starts `u` (0 to 1) of the way to the
   * east and `v` to the south, goes on in reading order, and continues at the first cell after the last.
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
   * Whether a cell is open, not reserved, and not where players begin. There may still be a barrel or a crate in it.
   */
  isFree(room: MazeRoom, gx: number, gy: number): boolean {
    return this.grid.isOpen(gx, gy) && !this.reserved.has(cellKey(gx, gy)) && (gx !== room.ox || gy !== room.oy)
  }

  /** Whether a cell lies next to a doorway or a plank: everybody who comes that way has to step on it. */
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

  /** Whether a spot is solid wall, with no doorway beside it and nothing hanging on it. */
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
