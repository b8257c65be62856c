// Neighbours of cells, and the areas around buildings. The order in which the cells come is part of the rules.
import { CITY_CELLS, CITY_H, CITY_W } from './rules/map.ts'

/** Four entries for each cell: the cells above, to the right, below and to the left, or -1 at the map's edge. */
export const NEIGHBORS = new Int16Array(CITY_CELLS * 4)
for (let cell = 0; cell < CITY_CELLS; cell++) {
  const x = cell % CITY_W
  const y = Math.floor(cell / CITY_W)
  NEIGHBORS[cell * 4] = y > 0 ? cell - CITY_W : -1
  NEIGHBORS[cell * 4 + 1] = x < CITY_W - 1 ? cell + 1 : -1
  NEIGHBORS[cell * 4 + 2] = y < CITY_H - 1 ? cell + CITY_W : -1
  NEIGHBORS[cell * 4 + 3] = x > 0 ? cell - 1 : -1
}

export interface Footprint {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
}

/** The cells at `right` and `bottom` still belong to the box. */
interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

/** A footprint with `by` more cells on every side, cut off at the map's edges. */
export const grown = ({ x, y, w, h }: Footprint, by: number): Box => ({
  left: Math.max(0, x - by),
  top: Math.max(0, y - by),
  right: Math.min(CITY_W - 1, x + w - 1 + by),
  bottom: Math.min(CITY_H - 1, y + h - 1 + by),
})

export const cellOf = ({ x, y }: Pick<Footprint, 'x' | 'y'>): number => y * CITY_W + x

/**
 * The cells of a footprint and `by` more on every side, row by row. This is slow, so don't call it for every cell each
 * month.
 */
export function cellsAround(footprint: Footprint, by = 0): number[] {
  const { left, top, right, bottom } = grown(footprint, by)
  const cells: number[] = []
  for (let y = top; y <= bottom; y++) for (let x = left; x <= right; x++) cells.push(y * CITY_W + x)
  return cells
}

/** Whether any cell of the box is set. */
export function anyIn(cells: Uint8Array, { left, top, right, bottom }: Box): boolean {
  for (let y = top; y <= bottom; y++)
    for (let cell = y * CITY_W + left; cell <= y * CITY_W + right; cell++) if (cells[cell]) return true
  return false
}

export const clampByte = (value: number): number => (value < 0 ? 0 : value > 255 ? 255 : Math.trunc(value))

/** A whole percentage from 0 to 100, unless other bounds are given. */
export const clampPercent = (value: number, least = 0, most = 100): number =>
  Math.max(least, Math.min(most, Math.trunc(value)))
