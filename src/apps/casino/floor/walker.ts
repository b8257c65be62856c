// The player's figure: walks by keys or along a path, and slides along walls. x is its middle, y the line of its feet.
import type { Facing } from '../draw/people/men.ts'
import { type Tile, tileAt, type WalkGrid } from './map.ts'
import type { FloorThing } from './records.ts'
import { Stride } from './stride.ts'

/** Pixels a second. */
const SPEED = 74

export type Keys = ReadonlySet<Facing>

export class Walker {
  x = 232
  y = 252
  facing: Facing = 'up'
  /** The tiles that the player will walk through, and the thing to use after that. */
  path: readonly Tile[] = []
  after: FloorThing | null = null
  seat: FloorThing | null = null
  moving = false
  readonly stride = new Stride()
  private steps = 0
  private readonly footstep: () => void

  constructor(footstep: () => void) {
    this.footstep = footstep
  }

  tile(): Tile {
    return tileAt(this.x, this.y)
  }

  stop(): void {
    this.path = []
    this.after = null
  }

  /** Puts the figure on a tile at once. It gets up, and stops. */
  place([x, y]: Tile, facing: Facing): void {
    this.x = 16 * x + 8
    this.y = 16 * y + 12
    this.facing = facing
    this.seat = null
    this.stop()
  }

  step(seconds: number, keys: Keys, grid: WalkGrid): void {
    let dx = Number(keys.has('right')) - Number(keys.has('left'))
    let dy = Number(keys.has('down')) - Number(keys.has('up'))
    let far = SPEED * seconds
    if (dx || dy) this.stop()
    else if (this.path[0]) {
      const u = 16 * this.path[0][0] + 8 - this.x
      const v = 16 * this.path[0][1] + 12 - this.y
      const away = Math.hypot(u, v)
      // Don't go beyond the tile, even in a long frame. Otherwise the figure would swing back and forth around the
      // tile.
      if (away <= far) this.path = this.path.slice(1)
      far = Math.min(far, away)
      if (away > 0) [dx, dy] = [u / away, v / away]
    }
    this.moving = dx !== 0 || dy !== 0
    if (!this.moving) {
      this.stride.stand()
      return
    }
    this.seat = null
    const long = Math.hypot(dx, dy)
    this.facing = Math.abs(dx) > Math.abs(dy) + 0.01 ? (dx > 0 ? 'right' : 'left') : dy > 0 ? 'down' : 'up'
    const x = this.x + (dx / long) * far
    const y = this.y + (dy / long) * far
    if (canStand(grid, x, this.y)) this.x = x
    if (canStand(grid, this.x, y)) this.y = y
    if (this.stride.walk(seconds) && ++this.steps % 2 === 0) this.footstep()
  }
}

/** Whether there is room for the feet. */
function canStand(grid: WalkGrid, x: number, y: number): boolean {
  const isOpen = (u: number, v: number) => grid[Math.floor(v / 16)]?.[Math.floor(u / 16)] === false
  return isOpen(x - 4, y - 5) && isOpen(x + 3, y - 5) && isOpen(x - 4, y) && isOpen(x + 3, y)
}
