// Where the player of a run is in a maze.
import { cellKey, toCell, toWorld } from '../layout/ground/grid.ts'
import { MAZE_LAYOUT } from '../layout/rules/district.ts'
import type { Maze } from '../layout/types.ts'
import type { MazeRun } from './run.ts'

/** The place that the run has saved, or the start of its district if the layout has changed or there is a wall now. */
export function placeOf({ grid, rooms }: Maze, { x, z, layout, district }: MazeRun): { x: number; z: number } {
  const isHere = layout === MAZE_LAYOUT && !grid.atKey(cellKey(toCell(x), toCell(z))).wall
  const room = rooms.get(district) ?? rooms.get(0)
  if ((x === 0 && z === 0) || !room) return { x: 0, z: 0 }
  return isHere ? { x, z } : { x: toWorld(room.ox), z: toWorld(room.oy) }
}
