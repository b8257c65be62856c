// Paints the land under the map's marks, tile by tile. While the tiles for a new zoom are being painted, the last
// picture is shown, scaled to fit.
import { districtRing, FINE_CELL } from '#games/land/cells.ts'
import type { Facts } from '../../data/facts.ts'
import type { Camera, MapSize } from '../camera.ts'
import { Sheet } from './ink.ts'
import { BORDER_CELL, paintBorders } from './paint-borders.ts'
import { paintDistricts } from './paint-grid.ts'
import { paintSectors } from './paint-sectors.ts'
import { type Level, type Place, Plate } from './plate.ts'
import { ringsOf } from './rings.ts'
import { edgeOf, type Paint } from './tile.ts'

/** The approximate width of a tile, in pixels of the map. */
const TILE = 280
/** How far a thumb drags the map in one go. The land that far out is painted in advance. */
const STROKE = 240
/** How long the map must rest before anything is painted in advance. */
const LOOK_MS = 500
/**
 * The pause between two frames that paint in advance. Without it, the browser would fall behind with showing the tiles.
 */
const AHEAD_MS = 60
/**
 * How many milliseconds of a frame to spend on painting. This is least while the map moves, and most until the whole
 * map has been painted for the first time.
 */
const BUDGET_MS = { moving: 2, ahead: 3, still: 6, first: 20 }

/** How long the zoom must stay the same before new tiles are painted for it. */
const REST_MS = 60

/** The facts that change how a tile looks, besides the districts themselves. */
const PAINTED_FROM = ['surveyed', 'tip', 'founded', 'realms', 'layers'] as const

interface Frame {
  readonly camera: Camera
  readonly size: MapSize
  readonly ratio: number
  readonly facts: Facts
  /** Whether the land is shown from above. Then only borders are painted here. */
  readonly above: boolean
  /** Whether the user is moving the map. */
  readonly isMoving: boolean
}

/** What the picture shows so far. */
interface Shown {
  /** How many batches of districts are in the picture. */
  readonly batches: number
  /** After how many milliseconds to paint more; null if there is nothing left to paint for now. */
  readonly nextIn: number | null
}

interface Work {
  readonly level: Level
  readonly column: number
  readonly row: number
  readonly facts: Facts
  readonly steps: Iterator<void>
  isPainted: boolean
}

export class Ground {
  #level: Level | null = null
  #sheet = new Sheet(0, 0)
  #now = new Plate()
  /** The last picture that covered the whole map, painted for an earlier zoom. */
  #last = new Plate()
  #isCovered = false
  /** Whether the whole map has been painted before, with at least some districts. */
  #isBegun = false
  #zoomedAt = 0
  /** When the user last moved the map, or the survey was last being read. */
  #busyAt = 0
  /** The tile that is being painted. */
  #work: Work | null = null

  constructor(box: HTMLElement) {
    box.replaceChildren(this.#last.box, this.#now.box)
  }

  /** Shows what is painted, and paints more. */
  draw(frame: Frame): Shown {
    const { camera, size, ratio, facts } = frame
    const paint = paintOf(frame)
    if (!paint) {
      this.#level = null
      this.#now.begin(null)
      this.#last.begin(null)
      return { batches: facts.batches, nextIn: null }
    }
    const before = this.#level
    const level = levelOf(before, paint, camera, ratio)
    this.#level = level
    if (before && level !== before && this.#isCovered) this.#keep(middleFirst(tilesInSight(before, frame)))
    if (level !== before) this.#zoomedAt = performance.now()
    // Don't paint while the user is still zooming, because the tiles would be out of date immediately.
    const isPassing = this.#last.level !== null && performance.now() - this.#zoomedAt < REST_MS
    const tiles = middleFirst(tilesInSight(level, frame))
    // Don't paint borders in advance, because their tiles are large.
    const near = middleFirst(tilesInSight(level, frame, paint === paintBorders ? 0 : STROKE))
    let nextIn: number | null = 0
    if (!isPassing) {
      this.#now.begin(level)
      const work = this.#work
      const isWanted = work?.level === level && near.some(([column, row]) => column === work.column && row === work.row)
      if (!isWanted) this.#work = null
      const isBusy = frame.isMoving || facts.reading
      if (isBusy) this.#busyAt = performance.now()
      if (this.#paint(level, tiles, frame)) nextIn = isBusy ? null : this.#paintAhead(level, near, frame)
      this.#now.trim(near)
      // Once the new picture covers the map, the earlier one is not shown again. If a drag then uncovers unpainted
      // land, painting it takes only a moment.
      this.#isCovered ||= tiles.every(([column, row]) => this.#now.factsOf(column, row))
    }
    const isNow = this.#now.level === level
    // Borders are transparent, so never show those of two zooms on top of each other.
    this.#now.show(isNow && (this.#isCovered || paint !== paintBorders))
    this.#last.show(!(isNow && this.#isCovered))
    this.#now.place(camera, size)
    this.#last.place(camera, size)
    const oldest = Math.min(...tiles.map(([column, row]) => this.#now.factsOf(column, row)?.batches ?? 0))
    const batches = isNow ? oldest : 0
    this.#isBegun ||= batches > 0
    return { batches, nextIn }
  }

  /**
   * Keeps the picture that covered the map while a new one is painted over it. Tiles out of view are removed, because
   * they slow down every frame.
   */
  #keep(inSight: readonly Place[]): void {
    this.#now.trim(inSight)
    this.#now.clear()
    const spare = this.#last
    this.#last = this.#now
    this.#now = spare
    this.#isCovered = false
    this.#now.box.before(this.#last.box)
  }

  /**
   * Paints land just outside the map. Returns how many milliseconds to wait before painting more; null if everything is
   * painted.
   */
  #paintAhead(level: Level, tiles: readonly Place[], frame: Frame): number | null {
    const looked = performance.now() - this.#busyAt
    if (looked < LOOK_MS) return LOOK_MS - looked
    return this.#paint(level, tiles, frame, 'ahead') ? null : AHEAD_MS
  }

  /** Paints as much as a frame has time for, and at least one step; returns whether nothing is left to do. */
  #paint(level: Level, tiles: readonly Place[], { facts, isMoving }: Frame, unhurried?: 'ahead'): boolean {
    const pace = unhurried ?? (this.#isBegun ? (isMoving ? 'moving' : 'still') : 'first')
    const end = performance.now() + BUDGET_MS[pace]
    do {
      // Finish a tile even if newer facts have arrived. While the survey is being read, new facts arrive all the time,
      // so otherwise no tile would ever be finished.
      this.#work ??= this.#next(level, tiles, facts)
      if (!this.#work) return true
      const work = this.#work
      if (!work.isPainted) {
        work.isPainted = work.steps.next().done === true
        if (!work.isPainted) continue
        // Showing a new tile takes time. While the map moves, do it in the next frame.
        if (pace === 'moving') return false
      }
      this.#now.put(this.#sheet, work.column, work.row, work.facts)
      this.#work = null
      if (pace === 'moving') return false
    } while (performance.now() < end)
    return false
  }

  /** Starts to paint the most outdated tile; returns null if all tiles are up to date. */
  #next(level: Level, tiles: readonly Place[], facts: Facts): Work | null {
    let oldest = Number.POSITIVE_INFINITY
    let wanted: Place | null = null
    for (const place of tiles) {
      const known = this.#now.factsOf(...place)
      if (known && isUpToDate(level, place, known, facts)) {
        this.#now.renew(...place, facts)
        continue
      }
      const age = known?.batches ?? -1
      if (age >= oldest) continue
      oldest = age
      wanted = place
    }
    if (!wanted) return null
    const side = edgeOf(level, level.squares)
    if (this.#sheet.width !== side) this.#sheet = new Sheet(side, side)
    const [column, row] = wanted
    const districts = level.squares * level.sector
    const tile = { ...level, sheet: this.#sheet, x: column * districts, y: row * districts }
    return { level, column, row, facts, steps: level.paint(tile, facts), isPainted: false }
  }
}

/** Whether a tile would look the same if it were painted from what is known now. */
function isUpToDate({ squares, sector }: Level, [column, row]: Place, known: Facts, facts: Facts): boolean {
  if (PAINTED_FROM.some((fact) => known[fact] !== facts[fact])) return false
  if (known.batches === facts.batches) return true
  const size = squares * sector
  const [nearest, furthest] = ringsOf(column * size, row * size, size)
  return facts.store.batches
    .slice(known.batches, facts.batches)
    .every(({ from, end }) => districtRing(from) > furthest || districtRing(end - 1) < nearest)
}

function paintOf({ camera: { cell }, above }: Frame): Paint | null {
  if (above) return cell >= BORDER_CELL ? paintBorders : null
  return cell < FINE_CELL ? paintSectors : paintDistricts
}

function levelOf(last: Level | null, paint: Paint, { cell, sector }: Camera, screen: number): Level {
  // The grid's squares begin and end at whole pixels of the map, so a higher resolution would look almost the same and
  // take longer.
  const ratio = paint === paintBorders ? screen : 1
  if (last?.paint === paint && last.cell === cell && last.ratio === ratio) return last
  return { paint, cell, sector, ratio, squares: Math.max(1, Math.round(TILE / (cell * sector))) }
}

/** A range of tiles. `right` and `bottom` are not included. */
interface Span {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Returns the tiles that are visible, or at most `around` pixels outside the map. */
function tilesInSight({ cell, sector, squares }: Level, { camera, size }: Frame, around = 0): Span {
  const span = squares * sector
  const wide = (size.width / 2 + around) / cell
  const high = (size.height / 2 + around) / cell
  return {
    left: Math.floor((camera.cx - wide) / span),
    top: Math.floor((camera.cy - high) / span),
    right: Math.floor((camera.cx + wide) / span) + 1,
    bottom: Math.floor((camera.cy + high) / span) + 1,
  }
}

function middleFirst({ left, top, right, bottom }: Span): Place[] {
  const tiles: Place[] = []
  for (let row = top; row < bottom; row++) for (let column = left; column < right; column++) tiles.push([column, row])
  const x = (left + right - 1) / 2
  const y = (top + bottom - 1) / 2
  const away = ([column, row]: Place) => Math.abs(column - x) + Math.abs(row - y)
  return tiles.sort((a, b) => away(a) - away(b))
}
