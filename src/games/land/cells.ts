// Where districts lie: on a square spiral around Genesis, one cell for each block. x grows to the east, y to the south.

interface Cell {
  readonly x: number
  readonly y: number
}

/** The number of the square ring around Genesis in which a district lies. Genesis itself is ring 0. */
export const districtRing = (height: number): number => Math.ceil((Math.sqrt(height + 1) - 1) / 2)

/** Returns the cell of a district. The spiral begins east of Genesis, and goes south, west, north and east again. */
export function districtCell(height: number): Cell & { readonly ring: number } {
  const h = Math.max(0, Math.floor(height))
  const ring = districtRing(h)
  if (ring === 0) return { x: 0, y: 0, ring }
  const side = 2 * ring
  const offset = h - (side - 1) ** 2
  const step = offset % side
  switch (Math.floor(offset / side)) {
    case 0:
      return { x: ring, y: 1 - ring + step, ring }
    case 1:
      return { x: ring - 1 - step, y: ring, ring }
    case 2:
      return { x: -ring, y: ring - 1 - step, ring }
    default:
      return { x: 1 - ring + step, y: -ring, ring }
  }
}

/** Returns the district of a cell. This is called for every cell in sight, so it makes no objects. */
export function cellDistrict(x: number, y: number): number {
  const ring = Math.max(Math.abs(x), Math.abs(y))
  if (ring === 0) return 0
  const side = 2 * ring
  const first = (side - 1) * (side - 1)
  if (x === ring && y > -ring) return first + y + ring - 1
  if (y === ring) return first + side + ring - 1 - x
  if (x === -ring) return first + 2 * side + ring - 1 - y
  return first + 3 * side + x + ring - 1
}

/** Returns the districts in the rings from `first` to `last`. The range ends before `end`. */
export const ringSpan = (first: number, last: number): { readonly from: number; readonly end: number } => ({
  from: first === 0 ? 0 : (2 * first - 1) ** 2,
  end: (2 * last + 1) ** 2,
})

/**
 * How many pixels wide a district has to be to be drawn on its own. Smaller districts are drawn together, as squares.
 */
export const FINE_CELL = 4

/** Returns how many districts wide each square on the map is, if a district is `cell` pixels wide. */
export const sectorSize = (cell: number): number => (cell < FINE_CELL ? Math.ceil(FINE_CELL / cell) : 1)

/**
 * Returns the first row (or column) of the square that contains this one. `size` is how many cells wide the square is.
 */
export const sectorStart = (at: number, size: number): number => Math.floor(at / size) * size
