// Sums over the squares around cells, and other work on whole layers.
import { CITY_CELLS, CITY_H, CITY_W } from '../../rules/map.ts'

const SIDE = CITY_W + 1
/**
 * For each corner between the cells: how many cells above and to the left of it have the terrain that is being counted.
 */
const sums = new Uint16Array(SIDE * (CITY_H + 1))

/** For every cell, counts the cells with the terrain `code` in the square that reaches `radius` cells to each side. */
export function terrainCountNear(
  { terrain }: { terrain: Uint8Array },
  code: number,
  radius: number,
  output: Uint8Array,
): void {
  for (let y = 0; y < CITY_H; y++) {
    let row = 0
    for (let x = 0; x < CITY_W; x++) {
      if (terrain[y * CITY_W + x] === code) row++
      sums[(y + 1) * SIDE + x + 1] = (sums[y * SIDE + x + 1] ?? 0) + row
    }
  }
  for (let y = 0; y < CITY_H; y++) {
    const top = Math.max(0, y - radius) * SIDE
    const bottom = Math.min(CITY_H, y + radius + 1) * SIDE
    for (let x = 0; x < CITY_W; x++) {
      const left = Math.max(0, x - radius)
      const right = Math.min(CITY_W, x + radius + 1)
      const below = (sums[bottom + right] ?? 0) - (sums[bottom + left] ?? 0)
      output[y * CITY_W + x] = below - (sums[top + right] ?? 0) + (sums[top + left] ?? 0)
    }
  }
}

const rows = new Int32Array(CITY_CELLS)

/** For every cell, the sum of the 3 by 3 cells around it, as far as they are on the map. */
export function sumAround(values: Int32Array | Uint8Array, output: Int32Array): void {
  for (let y = 0; y < CITY_H; y++) {
    const first = y * CITY_W
    const last = first + CITY_W - 1
    let before = 0
    let here = values[first] ?? 0
    for (let cell = first; cell <= last; cell++) {
      const after = cell < last ? (values[cell + 1] ?? 0) : 0
      rows[cell] = before + here + after
      before = here
      here = after
    }
  }
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    const above = cell >= CITY_W ? (rows[cell - CITY_W] ?? 0) : 0
    const below = cell < CITY_CELLS - CITY_W ? (rows[cell + CITY_W] ?? 0) : 0
    output[cell] = above + (rows[cell] ?? 0) + below
  }
}

/** A table of what a rule returns for each value that a byte can have. */
export const byteTable = (rule: (value: number) => number): Uint8Array =>
  Uint8Array.from({ length: 256 }, (_, value) => rule(value))
