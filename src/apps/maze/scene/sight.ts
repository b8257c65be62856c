// Finds the districts that the player can see. Rays go out in all directions until they hit a wall or a shut door.
import { CELL_SIZE, cellKey, GRID_CENTRE, toCell } from '../layout/ground/grid.ts'
import type { Maze } from '../layout/types.ts'

const RAYS = 720
const TURNS = Array.from({ length: RAYS }, (_, ray) => {
  const turn = (ray / RAYS) * 2 * Math.PI
  return [Math.cos(turn), Math.sin(turn)] as const
})

/**
 * Adds the heights of the visible districts to `seen`. `reach` is in units; `opening` returns how far a door is open.
 */
export function lookAround(
  { grid, doors }: Pick<Maze, 'grid' | 'doors'>,
  x: number,
  z: number,
  reach: number,
  opening: (key: number) => number,
  seen: Set<number>,
): void {
  const startX = toCell(x)
  const startY = toCell(z)
  // The player's position in cells. Cells begin at whole numbers here.
  const px = x / CELL_SIZE + GRID_CENTRE + 0.5
  const py = z / CELL_SIZE + GRID_CENTRE + 0.5
  const far = reach / CELL_SIZE
  const here = grid.at(startX, startY)
  if (here.district) seen.add(here.district.height)
  for (const [dx, dy] of TURNS) {
    let gx = startX
    let gy = startY
    const stepX = Math.sign(dx)
    const stepY = Math.sign(dy)
    // For each axis: the distance along the ray from one cell border to the next, and the distance to the first border.
    const apartX = Math.abs(1 / dx)
    const apartY = Math.abs(1 / dy)
    let toX = (stepX > 0 ? gx + 1 - px : px - gx) * apartX
    let toY = (stepY > 0 ? gy + 1 - py : py - gy) * apartY
    // With a cheat code, players can stand inside a wall. They can see out of it.
    let isBuried = here.wall && !here.secret
    for (let along = 0; along < far; ) {
      if (toX < toY) {
        along = toX
        toX += apartX
        gx += stepX
      } else {
        along = toY
        toY += apartY
        gy += stepY
      }
      const { wall, district } = grid.at(gx, gy)
      if (wall && isBuried) continue
      if (wall) break
      isBuried = false
      if (district) seen.add(district.height)
      const key = cellKey(gx, gy)
      const door = doors.get(key)
      // People can see through gates and bars.
      if (door && door.style === 'door' && !door.gated && opening(key) === 0) break
    }
  }
}
