/** The distance from Genesis, along one axis, to the nearest of `size` cells that begin at `from`. */
const nearestOf = (from: number, size: number): number => Math.max(0, from, 1 - from - size)
const furthestOf = (from: number, size: number): number => Math.max(Math.abs(from), Math.abs(from + size - 1))

/** The rings that a square of cells crosses. */
export const ringsOf = (x: number, y: number, size: number): readonly [nearest: number, furthest: number] => [
  Math.max(nearestOf(x, size), nearestOf(y, size)),
  Math.max(furthestOf(x, size), furthestOf(y, size)),
]
