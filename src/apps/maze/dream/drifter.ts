// Walks through the maze on its own, from district to district, without end.
import { cellKey, DIRECTIONS, keyX, keyY, toCell, toWorld } from '../layout/ground/grid.ts'
import type { Maze } from '../layout/types.ts'

const SPEED = 9
const TURN = 2.4
const ARRIVED = 0.6
/** How many cells to search for another district. */
const LOOKS = 4_000

export interface Drifting {
  x: number
  z: number
  yaw: number
}

export class Drifter {
  private target: number
  /** The cells on the way to the next district. The next cell is the last in the list. */
  private route: number[] = []
  /** How often the walk has headed for each district. */
  private readonly visits = new Map<number, number>()

  constructor(
    private readonly grid: Pick<Maze['grid'], 'isOpen' | 'atKey'>,
    private readonly at: Drifting,
    private readonly chance: () => number,
  ) {
    this.target = cellKey(toCell(at.x), toCell(at.z))
  }

  step(dt: number): void {
    const { at } = this
    if (this.away < ARRIVED) this.target = this.next()
    const dx = toWorld(keyX(this.target)) - at.x
    const dz = toWorld(keyY(this.target)) - at.z
    const { away } = this
    if (away === 0) return
    const far = Math.min(1, (SPEED * dt) / away)
    at.x += dx * far
    at.z += dz * far
    // Look towards a later cell of the route, so that the view turns before a corner instead of showing a wall.
    const ahead = this.route.at(-2) ?? this.route.at(-1) ?? this.target
    const off = Math.atan2(at.x - toWorld(keyX(ahead)), at.z - toWorld(keyY(ahead))) - at.yaw
    const round = Math.atan2(Math.sin(off), Math.cos(off))
    at.yaw += Math.max(-TURN * dt, Math.min(TURN * dt, round))
  }

  private get away(): number {
    return Math.hypot(toWorld(keyX(this.target)) - this.at.x, toWorld(keyY(this.target)) - this.at.z)
  }

  private next(): number {
    if (this.route.length === 0) this.route = this.plan()
    return this.route.pop() ?? this.target
  }

  /**
   * Plans the way to the nearest district among those visited least. With a random district, the walk would stay in the
   * same few rooms.
   */
  private plan(): number[] {
    const { grid, target, visits } = this
    const here = grid.atKey(target).district?.height
    const cameFrom = new Map([[target, target]])
    let goal: { key: number; height: number; been: number } | null = null
    // Search in either order, or the walker would always turn to the same side.
    const ways = this.chance() < 0.5 ? DIRECTIONS : DIRECTIONS.toReversed()
    for (const key of cameFrom.keys()) {
      if (cameFrom.size > LOOKS) break
      const height = grid.atKey(key).district?.height
      const been = height === undefined || height === here ? Number.POSITIVE_INFINITY : (visits.get(height) ?? 0)
      if (height !== undefined && been < (goal?.been ?? Number.POSITIVE_INFINITY)) goal = { key, height, been }
      if (goal?.been === 0) break
      for (const [dx, dy] of ways) {
        const gx = keyX(key) + dx
        const gy = keyY(key) + dy
        if (grid.isOpen(gx, gy) && !cameFrom.has(cellKey(gx, gy))) cameFrom.set(cellKey(gx, gy), key)
      }
    }
    // If there is only one room, go anywhere in it.
    const end = goal?.key ?? [...cameFrom.keys()][Math.floor(this.chance() * cameFrom.size)] ?? target
    if (goal) visits.set(goal.height, goal.been + 1)
    const route: number[] = []
    for (let key = end; key !== target; key = cameFrom.get(key) ?? target) route.push(key)
    return route
  }
}
