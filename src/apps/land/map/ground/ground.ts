// The ground under the map's marks: the picture of this zoom, and until that is whole the last one, larger or smaller.
import { FINE_CELL } from '#games/land/cells.ts'
import type { Facts } from '../../data/facts.ts'
import type { Camera, MapSize } from '../camera.ts'
import { Sheet } from './ink.ts'
import { BORDER_CELL, paintBorders } from './paint-borders.ts'
import { paintDistricts, paintSectors } from './paint-grid.ts'
import { type Level, Plate, type Span } from './plate.ts'
import { edgeOf, type Paint } from './tile.ts'

/** The side of a tile in pixels of the map, about. */
const TILE = 200
/** Milliseconds of a frame that painting may take: little while somebody moves the map. */
const BUDGET_MS = { moving: 2, still: 10 }

/** A zoom is painted once it has rested so long. */
const REST_MS = 60

/** What the tiles are painted from: a change of anything else leaves them as they are. */
const PAINTED_FROM = ['batches', 'surveyed', 'tip', 'founded', 'realms', 'layers'] as const
const isSame = (a: Facts, b: Facts): boolean => PAINTED_FROM.every((fact) => a[fact] === b[fact])

export interface Frame {
  readonly camera: Camera
  readonly size: MapSize
  readonly ratio: number
  readonly facts: Facts
  /** The land is seen from above, on another canvas. */
  readonly above: boolean
  /** The last frame showed another place. */
  readonly isMoving: boolean
}

export class Ground {
  #level: Level | null = null
  #sheet = new Sheet(0, 0)
  #now = new Plate()
  /** The last picture that was whole. */
  #last = new Plate()
  #isWhole = false
  #zoomedAt = 0

  constructor(box: HTMLElement) {
    box.replaceChildren(this.#last.box, this.#now.box)
  }

  /** Shows all there is; answers whether that is everything. */
  draw(frame: Frame): boolean {
    const { camera, size, ratio } = frame
    const paint = paintOf(frame)
    if (!paint) {
      this.#level = null
      this.#now.begin(null)
      this.#last.begin(null)
      return true
    }
    const before = this.#level
    const level = levelOf(before, paint, camera, ratio)
    this.#level = level
    if (level !== before && this.#isWhole) this.#keep()
    if (level !== before) this.#zoomedAt = performance.now()
    // Who zooms on sees none of this zoom's tiles.
    const isPassing = this.#last.level !== null && performance.now() - this.#zoomedAt < REST_MS
    if (!isPassing) {
      const span = tilesInSight(level, frame)
      this.#now.begin(level)
      this.#isWhole = this.#paintMissing(level, span, frame)
      this.#now.trim(span)
    }
    const isNow = this.#now.level === level
    // Borders are seen through: two zooms of them at once would be a tangle.
    this.#now.show(isNow && (this.#isWhole || paint !== paintBorders))
    this.#last.show(!(isNow && this.#isWhole))
    this.#now.place(camera, size)
    this.#last.place(camera, size)
    return isNow && this.#isWhole
  }

  /** The picture that was whole stays, under the new one. */
  #keep(): void {
    const spare = this.#last
    this.#last = this.#now
    this.#now = spare
    this.#isWhole = false
    this.#now.box.before(this.#last.box)
  }

  /** Paints as much as a frame has time for, one tile at least. */
  #paintMissing(level: Level, span: Span, { facts, isMoving }: Frame): boolean {
    const began = performance.now()
    const budget = isMoving ? BUDGET_MS.moving : BUDGET_MS.still
    const side = edgeOf(level, level.squares)
    if (this.#sheet.width !== side) this.#sheet = new Sheet(side, side)
    const districts = level.squares * level.sector
    let painted = 0
    for (const [column, row] of middleFirst(span)) {
      const known = this.#now.factsOf(column, row)
      if (known && isSame(known, facts)) continue
      if (painted > 0 && performance.now() - began > budget) return false
      level.paint({ ...level, sheet: this.#sheet, x: column * districts, y: row * districts }, facts)
      this.#now.put(this.#sheet, column, row, facts)
      painted++
    }
    return true
  }
}

function paintOf({ camera: { cell }, above }: Frame): Paint | null {
  if (above) return cell >= BORDER_CELL ? paintBorders : null
  return cell < FINE_CELL ? paintSectors : paintDistricts
}

function levelOf(last: Level | null, paint: Paint, { cell, sector }: Camera, ratio: number): Level {
  if (last?.paint === paint && last.cell === cell && last.ratio === ratio) return last
  return { paint, cell, sector, ratio, squares: Math.max(1, Math.round(TILE / (cell * sector))) }
}

function tilesInSight({ cell, sector, squares }: Level, { camera, size }: Frame): Span {
  const span = squares * sector
  const [wide, high] = [size.width / 2 / cell, size.height / 2 / cell]
  return {
    left: Math.floor((camera.cx - wide) / span),
    top: Math.floor((camera.cy - high) / span),
    right: Math.floor((camera.cx + wide) / span) + 1,
    bottom: Math.floor((camera.cy + high) / span) + 1,
  }
}

function middleFirst({ left, top, right, bottom }: Span): (readonly [column: number, row: number])[] {
  const tiles: [number, number][] = []
  for (let row = top; row < bottom; row++) for (let column = left; column < right; column++) tiles.push([column, row])
  const [x, y] = [(left + right - 1) / 2, (top + bottom - 1) / 2]
  const away = ([column, row]: readonly [number, number]) => Math.abs(column - x) + Math.abs(row - y)
  return tiles.sort((a, b) => away(a) - away(b))
}
