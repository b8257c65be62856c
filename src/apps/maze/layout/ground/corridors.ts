// Finds ways through the rock: winding corridors between rooms, and dead ends.
import { type Draw, hashUtf16, xorshift32 } from '#common/seeded.ts'
import { cellKey, DIRECTIONS, GRID_SIZE, type Grid, keyX, keyY } from './grid.ts'
import { MinHeap } from './heap.ts'

/** A seed for the random draws of a layout. */
export const labelHash = (seed: string, label: string): number => hashUtf16(`${seed}/${label}`)

interface WayOptions {
  readonly seed: number
  /** How winding the way is. With 0, it is as short as possible. */
  readonly wind: number
  readonly box?: { readonly x0: number; readonly y0: number; readonly x1: number; readonly y1: number }
  /** Whether the way must keep away from all cells that are already open. */
  readonly strict: boolean
}

type FindWay = (sources: readonly number[], targets: ReadonlySet<number>, options: WayOptions) => number[] | null

const slot = (key: number): number => keyX(key) * GRID_SIZE + keyY(key)

/** Returns the cost of a step into a cell. It looks random, but is the same on every device. */
function stepCost(gx: number, gy: number, seed: number, wind: number): number {
  let v = Math.imul(gx, 73856093) ^ Math.imul(gy, 19349663) ^ seed
  v = Math.imul(v ^ (v >>> 13), 1274126177)
  v ^= v >>> 16
  return 1 + wind * ((v & 1023) / 1023)
}

/**
 * Returns a function that finds the cheapest way through the rock, from any of the `sources` to any of the `targets`.
 * The way consists of cell keys and includes both ends. A maze needs thousands of searches, so they share their tables.
 */
export function wayFinder(grid: Grid): FindWay {
  const costs = new Float64Array(GRID_SIZE * GRID_SIZE).fill(Number.POSITIVE_INFINITY)
  const parents = new Int32Array(GRID_SIZE * GRID_SIZE)
  const heap = new MinHeap()
  const touched: number[] = []
  const costOf = (key: number) => costs[slot(key)] ?? 0
  const parentOf = (key: number) => parents[slot(key)] ?? -1
  const reach = (key: number, cost: number, parent: number) => {
    const at = slot(key)
    if (costs[at] === Number.POSITIVE_INFINITY) touched.push(at)
    costs[at] = cost
    parents[at] = parent
    heap.push(cost, key)
  }

  function search(sources: readonly number[], targets: ReadonlySet<number>, options: WayOptions): number[] | null {
    const { seed, wind, box, strict } = options
    for (const key of sources) if (costOf(key) === Number.POSITIVE_INFINITY) reach(key, 0, -1)
    while (heap.size > 0) {
      const cost = heap.least
      const from = heap.pop()
      const known = costOf(from)
      if (cost > known) continue
      const fx = keyX(from)
      const fy = keyY(from)
      const parent = parentOf(from)
      for (const [dx, dy] of DIRECTIONS) {
        const gx = fx + dx
        const gy = fy + dy
        const key = cellKey(gx, gy)
        if (key === parent) continue
        if (targets.has(key)) return [...chain(from), key]
        if (!grid.isRock(gx, gy)) continue
        if (box && (gx < box.x0 || gx > box.x1 || gy < box.y0 || gy > box.y1)) continue
        if (strict && !grid.isAlone(gx, gy, fx, fy)) continue
        const next = known + stepCost(gx, gy, seed, wind)
        if (next < costOf(key)) reach(key, next, from)
      }
    }
    return null
  }

  function chain(last: number): number[] {
    const way = []
    for (let key = last; key !== -1; key = parentOf(key)) way.push(key)
    return way.reverse()
  }

  return (sources, targets, options) => {
    const way = search(sources, targets, options)
    for (const at of touched) costs[at] = Number.POSITIVE_INFINITY
    touched.length = 0
    heap.clear()
    return way
  }
}

const directionAt = (at: number) => DIRECTIONS[at % 4] ?? DIRECTIONS[0]

/** Carves up to `count` dead ends. Don't change the order of the random numbers, or the maze would change. */
export function carveDeadEnds(
  grid: Grid,
  starts: readonly number[],
  count: number,
  maxLength: number,
  seed: number,
  carve: (gx: number, gy: number) => void,
): void {
  if (starts.length === 0) return
  const draw: Draw = xorshift32(seed)
  for (let branch = 0; branch < count; branch++) {
    const start = starts[Math.floor(draw() * starts.length)] ?? 0
    let gx = keyX(start)
    let gy = keyY(start)
    let way = Math.floor(draw() * 4)
    const length = 2 + Math.floor(draw() * Math.max(1, maxLength - 1))
    for (let step = 0; step < length; step++) {
      if (step > 0 && draw() < 0.35) way = Math.floor(draw() * 4)
      // The first step may go in any direction that is free.
      const tries = step === 0 ? [way, way + 1, way + 2, way + 3] : [way]
      const free = tries.find((at) => {
        const [dx, dy] = directionAt(at)
        return grid.isRock(gx + dx, gy + dy) && grid.isAlone(gx + dx, gy + dy, gx, gy)
      })
      if (free === undefined) break
      way = free % 4
      const [dx, dy] = directionAt(way)
      gx += dx
      gy += dy
      carve(gx, gy)
    }
  }
}
