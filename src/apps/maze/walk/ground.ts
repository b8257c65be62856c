// Tells where people can walk now: past open doors, and on stairs and lifts.
import { cellKey, keyX, keyY, toCell, toWorld, WALL_HEIGHT } from '../layout/ground/grid.ts'
import type { Maze, RisePlace } from '../layout/types.ts'
import type { MazeGround, MazeOpened } from '../world.ts'

/** People can pass a door that is at least this far open, from 0 to 1. */
const PASSABLE = 0.8

interface LiftState {
  /** The current height of the platform, and the height that it is moving to. */
  y: number
  goal: number
  /** Whether somebody is riding the lift. */
  rides: boolean
}

export class Ground implements MazeGround {
  /** How far each door is open, by cell key; shut doors are left out. */
  readonly openings = new Map<number, number>()
  private readonly lifts = new Map<number, LiftState>()

  constructor(
    readonly maze: Maze,
    private readonly opened: MazeOpened,
  ) {}

  doorAt(key: number): number {
    return this.openings.get(key) ?? (this.maze.doors.has(key) ? 0 : 1)
  }

  isBlocked(x: number, z: number): boolean {
    const gx = toCell(x)
    const gy = toCell(z)
    const { wall, secret } = this.maze.grid.at(gx, gy)
    return (wall && !secret) || this.doorAt(cellKey(gx, gy)) < PASSABLE
  }

  /**
   * Whether a lift keeps out people from district `from`, because its switch has not been pulled. People inside the
   * lift's own district can always use it.
   */
  isHeldFrom(from: number | undefined, x: number, z: number): boolean {
    const rise = this.maze.rises.get(cellKey(toCell(x), toCell(z)))
    return rise !== undefined && this.isHeld(rise) && from !== rise.height
  }

  isHeld({ needs }: RisePlace): boolean {
    return needs !== undefined && !this.opened.switched.has(needs)
  }

  liftOf(rise: RisePlace): LiftState {
    const known = this.lifts.get(rise.key)
    if (known) return known
    const y = this.isHeld(rise) ? rise.high : rise.low
    const lift = { y, goal: y, rides: false }
    this.lifts.set(rise.key, lift)
    return lift
  }

  floorAt(x: number, z: number): number {
    const key = cellKey(toCell(x), toCell(z))
    const rise = this.maze.rises.get(key)
    if (!rise) return this.maze.grid.atKey(key).lift
    if (rise.kind === 'lift') return this.liftOf(rise).y
    const along = rise.dx !== 0 ? (x - rise.cx) * rise.dx : (z - rise.cz) * rise.dy
    return rise.low + (rise.high - rise.low) * Math.min(1, Math.max(0, along / 10 + 0.5))
  }

  ceilingAt(x: number, z: number): number {
    return ceilingOf(this.maze, cellKey(toCell(x), toCell(z)))
  }

  /** Call this for a new run: doors are shut again, and lifts are back where they started. */
  reset(): void {
    this.openings.clear()
    this.lifts.clear()
  }
}

/**
 * Returns the height of the ceiling. Over stairs and lifts, it is measured from the upper floor, so that nobody's head
 * hits it.
 */
export const ceilingOf = ({ grid, rises }: Maze, key: number): number =>
  (rises.get(key)?.high ?? grid.atKey(key).lift) + WALL_HEIGHT

/**
 * Calls `visit` for each cell near a point, with the key of the cell. `reach` is half the side of the searched square,
 * in units.
 */
export function eachCellNear(x: number, z: number, reach: number, visit: (key: number) => void): void {
  for (let gy = toCell(z - reach); gy <= toCell(z + reach); gy++)
    for (let gx = toCell(x - reach); gx <= toCell(x + reach); gx++) visit(cellKey(gx, gy))
}

/** How far the middle of a cell is from a point. */
export const distanceTo = (key: number, x: number, z: number): number =>
  Math.hypot(toWorld(keyX(key)) - x, toWorld(keyY(key)) - z)
