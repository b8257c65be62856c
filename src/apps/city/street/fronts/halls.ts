// Public buildings: wide steps before a double door, and columns where there is room for them.
import { type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { block, board, door, path, STONE, type Wall } from './wall.ts'

/** How high the columns reach, and their radius. */
const COLUMN = 4.2
const THICK = 0.24
const MARBLE: Rgb = [236, 230, 216]

export function hall(wall: Wall): void {
  const { long, high, toLotEdge } = wall
  const middle = long / 2
  const deep = Math.min(2.6, toLotEdge - 1)
  path(wall, middle, 3)
  if (long > 11 && high > COLUMN + 1.2 && deep > 0.9) portico(wall, middle, deep)
  else steps(wall, middle, 1.5, 0.6)
  door(wall, middle, 2, Math.min(2.7, high - 0.4))
}

/** Three steps. The top one is `out` deep, and each lower one reaches further. */
function steps(wall: Wall, middle: number, half: number, out: number): void {
  for (const [step, more] of [0.9, 0.45, 0].entries())
    block(
      wall,
      [middle - half - more * 0.5, 0.1 * step, 0],
      [middle + half + more * 0.5, 0.1 * (step + 1), out + more],
      STONE,
      'slabs',
    )
}

/** Four columns carry a roof over the steps. Old halls also have a gable. */
function portico(wall: Wall, middle: number, deep: number): void {
  const { builder, obstacles, at, worn, isOld } = wall
  const half = 3.3
  steps(wall, middle, half, deep)
  // Cover the wall behind the columns, so that none of the drawing's windows show there.
  board(wall, [middle - half, middle + half, 0.2, COLUMN, 0.05], shadeRgb(MARBLE, 0.86))
  for (const from of [-2.9, -1.45, 1.45, 2.9]) {
    const [x, , z] = at(middle + from, 0, deep - 0.4)
    builder.surface = 'plain'
    builder.cyl([x, 0.3, z], COLUMN, THICK, worn(MARBLE), worn(MARBLE), 10)
    obstacles.addRound(x, z, THICK)
  }
  block(wall, [middle - half, COLUMN, 0], [middle + half, COLUMN + 0.55, deep], MARBLE)
  if (!isOld) return
  const left = middle - half - 0.1
  const right = middle + half + 0.1
  const ridge = COLUMN + 2
  const foot = COLUMN + 0.55
  const front = deep + 0.1
  const back = 0
  builder.surface = 'plain'
  builder.tri('solid', at(left, foot, front), at(right, foot, front), at(middle, ridge, front), worn(MARBLE))
  builder.surface = 'tiles'
  for (const side of [left, right]) {
    const corners = [
      at(side, foot, front),
      at(side, foot, back),
      at(middle, ridge, back),
      at(middle, ridge, front),
    ] as const
    builder.quad('solid', ...corners, worn([122, 84, 66]))
  }
}
