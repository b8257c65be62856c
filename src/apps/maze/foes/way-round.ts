// Helps foes past a wall. They run straight towards the player, because they don't know the way through the maze.
import { toCell, toWorld } from '../layout/ground/grid.ts'
import type { MazeGround } from '../world.ts'

interface Spot {
  readonly x: number
  readonly z: number
}

/** How many cells along the wall to search for a gap, on each side. */
const ALONG = 3

/**
 * Returns the nearest gap in the wall that blocks a foe's way to the goal. Returns null if no wall is next to the foe,
 * or if no gap is near.
 */
export function openingBeside(ground: Pick<MazeGround, 'isBlocked'>, foe: Spot, goal: Spot): Spot | null {
  const gx = toCell(foe.x)
  const gz = toCell(foe.z)
  const dx = goal.x - foe.x
  const dz = goal.z - foe.z
  const at = (x: number, z: number) => ({ x: toWorld(x), z: toWorld(z) })
  const isOpen = ({ x, z }: Spot) => !ground.isBlocked(x, z)
  const look = (ahead: (side: number, on: 0 | 1) => Spot, nearer: number): Spot | null => {
    if (isOpen(ahead(0, 1))) return null
    const free = new Set([nearer, -nearer])
    for (let side = 1; side <= ALONG; side++)
      for (const way of free) {
        if (!isOpen(ahead(side * way, 0))) free.delete(way)
        else if (isOpen(ahead(side * way, 1))) return ahead(side * way, 1)
      }
    return null
  }
  const stepX = Math.sign(dx)
  const stepZ = Math.sign(dz)
  const overX = () => look((side, on) => at(gx + on * stepX, gz + side), stepZ || 1)
  const overZ = () => look((side, on) => at(gx + side, gz + on * stepZ), stepX || 1)
  return Math.abs(dx) > Math.abs(dz) ? (overX() ?? overZ()) : (overZ() ?? overX())
}
