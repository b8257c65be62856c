// Which cells a line, a brush or a shape covers.
import { type Box, type Colour, isIn } from '../canvas/cells.ts'
import type { Fill } from './tools.ts'

export type Cell = readonly [x: number, y: number]
export type Dab = readonly [x: number, y: number, colour: Colour]

/** The cells of a line, including both ends. */
export function linePoints([x0, y0]: Cell, [x1, y1]: Cell): Cell[] {
  const dx = Math.abs(x1 - x0)
  const dy = -Math.abs(y1 - y0)
  const stepX = Math.sign(x1 - x0)
  const stepY = Math.sign(y1 - y0)
  const points: Cell[] = []
  let x = x0
  let y = y0
  // How far the walk is off the true line, in whole numbers. `dy` is kept negative so that one sum
  // serves both directions.
  let error = dx + dy
  while (true) {
    points.push([x, y])
    // The only way out of the loop, so both ends must be whole numbers. If they are the same cell,
    // that one cell is returned.
    if (x === x1 && y === y1) return points
    // Both tests use this value from before either step, so x and y can move in the same round.
    // From 0,0 to 2,1 the first value is 2 and both move, to 1,1; the next is 4 and only x moves,
    // to 2,1.
    const twice = 2 * error
    if (twice >= dy) {
      error += dy
      x += stepX
    }
    if (twice <= dx) {
      error += dx
      y += stepY
    }
  }
}

/**
 * Each stamp is worked out once and the same array is handed out again, so callers must not change
 * it.
 */
const stamps = new Map<string, readonly Cell[]>()

/** The cells that a brush covers at once, counted from its middle cell. Brushes of size 1 and 2 are always square. */
export function stampOf(size: number, isRound: boolean): readonly Cell[] {
  const name = `${size} ${isRound}`
  const known = stamps.get(name)
  if (known) return known
  // An even size has no middle cell and reaches one further right and down: size 3 covers -1 to 1,
  // size 4 covers -1 to 2 with its middle at 0.5.
  const first = -Math.floor((size - 1) / 2)
  const middle = (2 * first + size - 1) / 2
  // Compares squared distances. At size 4 the limit is 4.25: a corner, at 1.5 and 1.5 from the
  // middle, gives 4.5 and drops out, while its neighbour gives 2.5 and stays.
  const isIn = (dx: number, dy: number) =>
    !isRound || size < 3 || (dx - middle) ** 2 + (dy - middle) ** 2 <= (size / 2) ** 2 + 0.25
  const cells = Array.from({ length: size * size }, (_, i): Cell => [first + (i % size), first + Math.floor(i / size)])
  const stamp = cells.filter(([dx, dy]) => isIn(dx, dy))
  stamps.set(name, stamp)
  return stamp
}

export type ShapeKind = 'line' | 'rect' | 'ellipse'

export interface Shape {
  readonly kind: ShapeKind
  readonly from: Cell
  readonly to: Cell
  readonly size: number
  readonly fill: Fill
  readonly colour: Colour
  readonly inside: Colour
}

/** The cells of a shape that are on the canvas. */
export function shapeCells(shape: Shape, bounds: Box): Dab[] {
  return shape.kind === 'line' ? thickLine(shape, bounds) : boxedShape(shape, bounds)
}

function thickLine({ from, to, size, colour }: Shape, bounds: Box): Dab[] {
  const seen = new Set<string>()
  const dabs: Dab[] = []
  for (const [x, y] of linePoints(from, to))
    for (const [dx, dy] of stampOf(size, false)) {
      const cell = `${x + dx},${y + dy}`
      // Stamps of neighbouring points overlap, so a cell already taken is skipped and appears once
      // in the result.
      if (seen.has(cell) || !isIn(bounds, x + dx, y + dy)) continue
      seen.add(cell)
      dabs.push([x + dx, y + dy, colour])
    }
  return dabs
}

function boxedShape({ kind, from, to, size, fill, colour, inside }: Shape, bounds: Box): Dab[] {
  const x0 = Math.min(from[0], to[0])
  const x1 = Math.max(from[0], to[0])
  const y0 = Math.min(from[1], to[1])
  const y1 = Math.max(from[1], to[1])
  // The far edge lies one past the last cell, hence the + 1: columns 2 to 5 have their middle at 4
  // and a radius of 2.
  const cx = (x0 + x1 + 1) / 2
  const cy = (y0 + y1 + 1) / 2
  const rx = (x1 - x0 + 1) / 2
  const ry = (y1 - y0 + 1) / 2
  // Tests the middle of the cell, hence the 0.5. If the border leaves no radius, nothing is
  // within, so a small ellipse is all border.
  const isWithin = (x: number, y: number, a: number, b: number) =>
    a > 0 && b > 0 && ((x + 0.5 - cx) / a) ** 2 + ((y + 0.5 - cy) / b) ** 2 <= 1
  const isBorder = (x: number, y: number) =>
    kind === 'rect'
      ? x - x0 < size || x1 - x < size || y - y0 < size || y1 - y < size
      : !isWithin(x, y, rx - size, ry - size)
  // Null means the inside is left out, so an outline does not change the cells it surrounds.
  const middle = fill === 'filled' ? colour : fill === 'both' ? inside : null
  const dabs: Dab[] = []
  // Only the part of the box on the canvas is walked, so dragging far outside costs no extra work.
  for (let y = Math.max(y0, bounds.y0); y <= Math.min(y1, bounds.y1); y++)
    for (let x = Math.max(x0, bounds.x0); x <= Math.min(x1, bounds.x1); x++) {
      if (kind === 'ellipse' && !isWithin(x, y, rx, ry)) continue
      const own = isBorder(x, y) ? colour : middle
      if (own !== null) dabs.push([x, y, own])
    }
  return dabs
}

/**
 * Where a shape ends if Shift is held: it becomes a square, a circle, or a line that is horizontal, vertical or at 45°.
 */
export function straightened(kind: ShapeKind, from: Cell, to: Cell): Cell {
  const dx = to[0] - from[0]
  const dy = to[1] - from[1]
  // More than twice as far across as down counts as horizontal: from 0,0 a drag to 10,3 ends at
  // 10,0, while one to 10,6 goes on below and ends at 10,10.
  if (kind === 'line' && Math.abs(dx) > 2 * Math.abs(dy)) return [to[0], from[1]]
  if (kind === 'line' && Math.abs(dy) > 2 * Math.abs(dx)) return [from[0], to[1]]
  const side = Math.max(Math.abs(dx), Math.abs(dy))
  // Math.sign gives 0 for no movement, which would flatten the square, so that direction counts as
  // positive: a rectangle from 0,0 to 5,0 ends at 5,5.
  return [from[0] + (Math.sign(dx) || 1) * side, from[1] + (Math.sign(dy) || 1) * side]
}
