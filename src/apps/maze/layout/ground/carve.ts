// Carves rooms into the rock, with corridors between them, and dead ends.
import { doorwayCount } from '#games/draws/variety.ts'
import { districtActivity, districtLift, hexDigit, layoutDifficulty } from '../rules/district.ts'
import type { MazeDistrict, MazeRoom } from '../types.ts'
import { carveDeadEnds, labelHash, wayFinder } from './corridors.ts'
import { cellKey, type Grid, isInner, keyX, keyY } from './grid.ts'

/** A cell in the wall of a room, but not in a corner. (`dx`, `dy`) is the step that leads out of the room. */
export interface RingCell {
  readonly gx: number
  readonly gy: number
  readonly dx: number
  readonly dy: number
}

const span = (from: number, to: number): number[] =>
  Array.from({ length: Math.max(0, to - from + 1) }, (_, i) => from + i)

/**
 * Returns the cells in a room's wall: north and south in turn, then west and east. Don't change this order, because
 * random choices depend on it.
 */
export const ringOf = ({ x0, y0, x1, y1 }: MazeRoom): RingCell[] => [
  ...span(x0 + 1, x1 - 1).flatMap((gx) => [
    { gx, gy: y0, dx: 0, dy: -1 },
    { gx, gy: y1, dx: 0, dy: 1 },
  ]),
  ...span(y0 + 1, y1 - 1).flatMap((gy) => [
    { gx: x0, gy, dx: -1, dy: 0 },
    { gx: x1, gy, dx: 1, dy: 0 },
  ]),
]

/** Whether both neighbours of a wall cell, along the room's wall, are walls, too. */
export const hasWallsBeside = (grid: Grid, { gx, gy, dx, dy }: RingCell): boolean =>
  !grid.isOpen(gx + dy, gy + dx) && !grid.isOpen(gx - dy, gy - dx)

export const openFor = (grid: Grid, district: MazeDistrict) => {
  const cell = { wall: false, district, lift: districtLift(district) }
  return (gx: number, gy: number) => grid.put(gx, gy, cell)
}

export const insideOf = ({ x0, y0, x1, y1 }: MazeRoom): { width: number; depth: number } => ({
  width: x1 - x0 - 1,
  depth: y1 - y0 - 1,
})

export function openRoom(grid: Grid, { d, x0, y0, x1, y1 }: MazeRoom): void {
  const open = openFor(grid, d)
  for (const gy of span(y0 + 1, y1 - 1)) for (const gx of span(x0 + 1, x1 - 1)) open(gx, gy)
}

/** The first search for a way between two rooms stays within this many cells around them. */
const MARGIN = 7

interface Joined {
  /** The keys of the cells between the two rooms, without the doorways. */
  readonly way: number[]
  /** The doorway of the second room; null if there is no way to it. */
  readonly door: number | null
  /** Whether the first search failed. The way may then be long, touch other corridors, or be missing. */
  readonly forced: boolean
}

/** Returns a function that carves a way between two rooms. */
export function roomJoiner(grid: Grid): (from: MazeRoom, to: MazeRoom) => Joined {
  const find = wayFinder(grid)
  const wallsOf = (room: MazeRoom) =>
    ringOf(room).flatMap(({ gx, gy }) => (grid.isOpen(gx, gy) ? [] : [cellKey(gx, gy)]))
  return (from, to) => {
    const sources = wallsOf(from)
    const targets = new Set(wallsOf(to))
    const seed = labelHash(to.d.hash ?? '', 'maze-1/way')
    const wind = 1.5 + 9 * layoutDifficulty(to.d.height)
    const box = {
      x0: Math.min(from.x0, to.x0) - MARGIN,
      y0: Math.min(from.y0, to.y0) - MARGIN,
      x1: Math.max(from.x1, to.x1) + MARGIN,
      y1: Math.max(from.y1, to.y1) + MARGIN,
    }
    const own = find(sources, targets, { seed, wind, box, strict: true })
    const way = own ?? find(sources, targets, { seed, wind: 0, strict: false }) ?? []
    const open = openFor(grid, from.d)
    for (const key of way.slice(0, -1)) open(keyX(key), keyY(key))
    const door = way.at(-1)
    if (door !== undefined) {
      openFor(grid, to.d)(keyX(door), keyY(door))
      if (districtLift(from.d) !== districtLift(to.d)) grid.mark(keyX(door), keyY(door), { ladder: true })
    }
    return { way: way.slice(1, -1), door: door ?? null, forced: own === null }
  }
}

/** Adds dead ends to a corridor. Their number and length grow up to height 80. */
export function branchCorridor(grid: Grid, district: MazeDistrict, way: readonly number[]): void {
  const { hash = '', height } = district
  if (height < 2) return
  const w = layoutDifficulty(height)
  const seed = labelHash(hash, 'maze-1/dead-ends')
  carveDeadEnds(grid, way, 1 + nearest(4 * w), 3 + nearest(6 * w), seed, openFor(grid, district))
}

const nearest = (value: number): number => Math.floor(value + 0.5)

const HASH_DIGITS = 64

/** Adds halls to a room, which are short dead ends. The more transactions the block has, the more halls there are. */
export function carveHalls(grid: Grid, room: MazeRoom): void {
  const { d } = room
  const { hash = '', height } = d
  const wanted = districtActivity(d) - 1 + doorwayCount(d)
  if (wanted <= 0) return
  const digit = (at: number) => hexDigit(hash, at % HASH_DIGITS)
  const ring = ringOf(room)
  for (let i = ring.length - 1; i > 0; i--) {
    const other = digit(7 * i) % (i + 1)
    const a = ring[i]
    const b = ring[other]
    if (a && b) [ring[i], ring[other]] = [b, a]
  }
  const open = openFor(grid, d)
  const w = layoutDifficulty(height)
  let made = 0
  for (const door of ring) {
    if (made >= wanted) return
    const { gx, gy } = door
    if (grid.isOpen(gx, gy) || !hasWallsBeside(grid, door)) continue
    const hall = hallFrom(grid, door, 2 + (digit(3 * gx + gy) % 3))
    const end = hall.at(-1)
    if (hall.length < 2 || end === undefined) continue
    for (const key of hall) open(keyX(key), keyY(key))
    made++
    if (w > 0.15) {
      carveDeadEnds(grid, [end], 1, 2 + nearest(5 * w), labelHash(hash, `maze-1/hall/${gx},${gy}`), open)
    }
  }
}

/**
 * Returns the cells of a hall from the room's wall outwards. The hall ends before it would touch an open cell, or reach
 * another room or the grid's edge.
 */
function hallFrom(grid: Grid, { gx, gy, dx, dy }: RingCell, length: number): number[] {
  const cells: number[] = []
  for (let k = 0; k <= length; k++) {
    const x = gx + k * dx
    const y = gy + k * dy
    if (!isInner(x, y)) break
    if (k > 0 && (!grid.isRock(x, y) || !grid.isAlone(x, y, x - dx, y - dy))) break
    cells.push(cellKey(x, y))
  }
  return cells
}
