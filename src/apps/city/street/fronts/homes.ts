// Homes get a door with a step and a path, factories a gate.
import { hexRgb, shadeRgb } from '../../map/sprites/colours.ts'
import { block, board, DOORS, door, FRAME, GLASS, LAMP, oneOf, path, SIGNS, type Wall } from './wall.ts'

const GATE = hexRgb('#8f979c')

export function home(wall: Wall): void {
  // A cottage has its door where the map shows it.
  const middle = wall.isLow ? DOOR_AT : wall.long * (0.36 + (wall.hash % 3) * 0.14)
  path(wall, middle, 1.4)
  door(wall, middle, 1.05, 2.25)
  // An apartment house has a roof over its door.
  if (wall.high > 5) block(wall, [middle - 1.1, 2.5, 0], [middle + 1.1, 2.68, 1.1], oneOf(SIGNS, wall.hash >>> 4))
}

/** Where low houses have their door and one of their windows, from the left end of a wall. */
const DOOR_AT = 3.6
const WINDOW_AT = 6.1

/** Windows for a small home or workshop, because the drawing has hardly any. */
export function cottageWindows(wall: Wall, hasDoor: boolean): void {
  const places = [1.3, ...(hasDoor ? [] : [DOOR_AT]), WINDOW_AT, ...(wall.long > 9.5 ? [8.6] : [])]
  for (const [k, middle] of places.entries()) {
    if (middle + 0.8 > wall.long) continue
    const isLit = ((wall.hash >>> (2 * k)) & 3) === 0
    board(wall, [middle - 0.62, middle + 0.62, 0.95, 2.3, 0.07], isLit ? LAMP : GLASS, 'window', isLit)
    block(wall, [middle - 0.72, 0.84, 0], [middle + 0.72, 0.95, 0.14], FRAME)
  }
}

export function works(wall: Wall): void {
  const { long, high, hash } = wall
  const middle = long / 2
  const half = Math.min(1.8, long / 4)
  const top = Math.min(3.2, high - 0.4)
  path(wall, middle, 2 * half)
  board(wall, [middle - half - 0.2, middle + half + 0.2, 0, top + 0.2, 0.06], shadeRgb(GATE, 0.6))
  board(wall, [middle - half, middle + half, 0, top, 0.08], hash % 2 ? GATE : oneOf(DOORS, hash >>> 2), 'boards')
  if (long > 8) door(wall, middle + half + 1.6, 1, Math.min(2.2, top))
}

/** Rows of windows for a wall that has none in the drawing, with a gap for the door. */
export function bareWindows(wall: Wall, hasDoor: boolean): void {
  const { long, high, hash } = wall
  const many = Math.floor((long - 1) / 2.6)
  const rows = Math.min(3, Math.floor((high - 0.6) / 2.6))
  for (let row = 0; row < rows; row++)
    for (let k = 0; k < many; k++) {
      const middle = long / 2 + (k - (many - 1) / 2) * 2.6
      if (hasDoor && row === 0 && Math.abs(middle - long / 2) < 2.4) continue
      const foot = 0.9 + row * 2.6
      const isLit = ((hash >>> (k + 3 * row)) & 3) === 0
      board(wall, [middle - 0.6, middle + 0.6, foot, foot + 1.6, 0.05], isLit ? LAMP : GLASS, 'window', isLit)
    }
}
