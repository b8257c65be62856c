// Finds the place in a maze where a run continues.
import { cellKey, toCell, toWorld } from '../layout/ground/grid.ts'
import { MAZE_LAYOUT } from '../layout/rules/district.ts'
import type { Maze } from '../layout/types.ts'
import type { MazeRun } from './run.ts'

/**
 * Returns the saved place. If the layout has changed, or a wall is there now, returns the start of the saved district
 * instead, or of Genesis if that district has no room.
 */
export function placeOf({ grid, rooms }: Maze, { x, z, layout, district }: MazeRun): { x: number; z: number } {
  const isHere = layout === MAZE_LAYOUT && !grid.atKey(cellKey(toCell(x), toCell(z))).wall
  const room = rooms.get(district) ?? rooms.get(0)
  if ((x === 0 && z === 0) || !room) return { x: 0, z: 0 }
  return isHere ? { x, z } : { x: toWorld(room.ox), z: toWorld(room.oy) }
}
