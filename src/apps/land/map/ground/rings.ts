/** Returns the smallest distance from district 0 along one axis, for `size` districts that begin at `from`. */
const nearestOf = (from: number, size: number): number => Math.max(0, from, 1 - from - size)
const furthestOf = (from: number, size: number): number => Math.max(Math.abs(from), Math.abs(from + size - 1))

/** Returns the innermost and outermost ring that a square of districts touches. */
export const ringsOf = (x: number, y: number, size: number): readonly [nearest: number, furthest: number] => [
  Math.max(nearestOf(x, size), nearestOf(y, size)),
  Math.max(furthestOf(x, size), furthestOf(y, size)),
]
