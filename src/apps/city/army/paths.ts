// Which tiles troops can walk on, and the shortest way to a goal. For each goal, this keeps the cost of walking there
// from every tile.
import { BATTLE_FAR, TILE_UNITS, tileOf } from './measures.ts'

const MOST_CELLS = 8_192
const MOST_FIELDS = 128
const STRAIGHT = 10
const DIAGONAL = 14
/**
 * The search sorts tiles into this many buckets, by what they cost to reach. No step costs as much as this number, so
 * tiles with different costs never wait in the same bucket.
 */
const BUCKETS = 16
/** A straight line is checked for blocked tiles at points that are at least this far apart. */
const LINE_STEP = 64

export class Paths {
  readonly w: number
  readonly h: number
  /**
   * The length of a row: its tiles, and a blocked one at each end. With these, the search needn't check for the map's
   * edge.
   */
  private readonly row: number
  /** 1 where no troop may stand. */
  private readonly blocked: Uint8Array
  private readonly fields = new Map<number, Int32Array>()
  /** The tiles from which the search still has to go on, in buckets by their cost. */
  private readonly waiting: readonly Uint16Array[]
  private readonly counts = new Uint16Array(BUCKETS)
  /** The eight steps to a neighbour, and the tiles beside each diagonal step. */
  private readonly steps: readonly (readonly [step: number, cost: number, besideX: number, besideY: number])[]

  constructor(w: number, h: number) {
    if (w * h > MOST_CELLS) throw new RangeError('a plot this big does not fit the path finder')
    this.w = w
    this.h = h
    this.row = w + 2
    const cells = this.row * (h + 2)
    this.blocked = new Uint8Array(cells).fill(1)
    this.waiting = Array.from({ length: BUCKETS }, () => new Uint16Array(cells))
    this.steps = [-1, 0, 1].flatMap((dy) =>
      [-1, 0, 1].flatMap((dx) => {
        if (dx === 0 && dy === 0) return []
        const isDiagonal = dx !== 0 && dy !== 0
        const step = dy * this.row + dx
        // Only a diagonal step has tiles beside it. For a straight step, the tile that it leads to stands in for both.
        return [
          [step, isDiagonal ? DIAGONAL : STRAIGHT, isDiagonal ? dx : step, isDiagonal ? dy * this.row : step] as const,
        ]
      }),
    )
  }

  private cellOf(x: number, y: number): number {
    return (y + 1) * this.row + x + 1
  }

  holds(x: number, y: number): boolean {
    return x >= 0 && y >= 0 && x < this.w && y < this.h
  }

  /** Opens or blocks a tile, and forgets all costs worked out so far. */
  setFree(x: number, y: number, isFree: boolean): void {
    if (!this.holds(x, y)) return
    this.blocked[this.cellOf(x, y)] = isFree ? 0 : 1
    this.fields.clear()
  }

  isFree(x: number, y: number): boolean {
    return this.holds(x, y) && this.blocked[this.cellOf(x, y)] === 0
  }

  /** Whether a troop may stand at a point. */
  isOpen(x: number, y: number): boolean {
    return this.isFree(tileOf(x), tileOf(y))
  }

  isClearLine(x0: number, y0: number, x1: number, y1: number): boolean {
    const dx = x1 - x0
    const dy = y1 - y0
    const points = Math.floor(Math.max(Math.abs(dx), Math.abs(dy)) / LINE_STEP)
    for (let at = 1; at <= points; at++)
      if (!this.isOpen(Math.trunc(x0 + (dx * at) / points), Math.trunc(y0 + (dy * at) / points))) return false
    return this.isOpen(x1, y1)
  }

  /** Whether a step would squeeze diagonally past a blocked tile. */
  cutsCorner(x: number, y: number, dx: number, dy: number): boolean {
    return dx !== 0 && dy !== 0 && !(this.isFree(x + dx, y) && this.isFree(x, y + dy))
  }

  /** What it costs to walk from a tile to the goal of `costs`; `BATTLE_FAR` if no way leads there. */
  costAt(costs: Int32Array, x: number, y: number): number {
    return costs[this.cellOf(x, y)] ?? BATTLE_FAR
  }

  /** What a walk to this tile costs from every other tile. */
  toCell(x: number, y: number): Int32Array {
    const cell = this.cellOf(x, y)
    return this.fields.get(cell) ?? this.spread(cell, x, y, 1, 1)
  }

  /** What a walk to the building with this id costs from every tile. The other arguments say where it stands. */
  toBuilding(id: number, x: number, y: number, w: number, h: number): Int32Array {
    return this.fields.get(-id) ?? this.spread(-id, x, y, w, h)
  }

  private spread(key: number, x0: number, y0: number, w: number, h: number): Int32Array {
    const { waiting, counts } = this
    const costs = new Int32Array(this.blocked.length).fill(BATTLE_FAR)
    let open = 0
    for (let y = y0; y < y0 + h; y++)
      for (let x = x0; x < x0 + w; x++) {
        if (!this.holds(x, y)) continue
        costs[this.cellOf(x, y)] = 0
        this.wait(0, this.cellOf(x, y))
        open++
      }
    for (let cost = 0; open > 0; cost++) {
      const bucket = cost % BUCKETS
      const cells = waiting[bucket] as Uint16Array
      const count = counts[bucket] ?? 0
      counts[bucket] = 0
      open -= count
      for (let at = 0; at < count; at++) {
        const cell = cells[at] ?? 0
        // Skip this entry if a cheaper way to the tile was found in the meantime.
        if (costs[cell] === cost) open += this.reachAround(costs, cell, cost)
      }
    }
    if (this.fields.size >= MOST_FIELDS) this.fields.clear()
    this.fields.set(key, costs)
    return costs
  }

  private wait(cost: number, cell: number): void {
    const bucket = cost % BUCKETS
    const count = this.counts[bucket] ?? 0
    ;(this.waiting[bucket] as Uint16Array)[count] = cell
    this.counts[bucket] = count + 1
  }

  /** Updates each neighbour that is cheaper to reach through this tile, and returns how many there were. */
  private reachAround(costs: Int32Array, cell: number, cost: number): number {
    const { blocked } = this
    let reached = 0
    for (const [step, length, besideX, besideY] of this.steps) {
      const next = cell + step
      const there = cost + length
      if (there >= (costs[next] ?? 0) || blocked[next] || blocked[cell + besideX] || blocked[cell + besideY]) continue
      costs[next] = there
      this.wait(there, next)
      reached++
    }
    return reached
  }
}

/** The highest coordinate on a field that is this many tiles long. */
export const lastUnit = (tiles: number): number => tiles * TILE_UNITS - 1
