// The ground under the map's marks: the picture for this zoom and, until that is complete, the picture of the last
// zoom, scaled to fit.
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

/** About how wide a tile is, in the map's pixels. */
const TILE = 280
/** How far a thumb drags the map in one go. The land that far out is painted in advance. */
const STROKE = 240
/** How long the map must rest before anything is painted in advance. */
const LOOK_MS = 500
/** The pause between two frames that paint in advance. Without it, the browser could not keep up with the finished tiles. */
const AHEAD_MS = 60
/** How many milliseconds of a frame painting may take: few while the user moves the map, most while there is nothing to see yet. */
const BUDGET_MS = { moving: 2, ahead: 3, still: 6, first: 20 }

/** How long a zoom must last before it is painted. */
const REST_MS = 60

/** What the tiles are painted from, besides the districts themselves. Other changes don't affect them. */
const PAINTED_FROM = ['surveyed', 'tip', 'founded', 'realms', 'layers'] as const

interface Frame {
  readonly camera: Camera
  readonly size: MapSize
  readonly ratio: number
  readonly facts: Facts
  /** Whether another canvas shows the land from above. */
  readonly above: boolean
  /** Whether the user is moving the map. */
  readonly isMoving: boolean
}

/** What the picture shows so far. */
interface Shown {
  /** How many of the store's batches the picture includes. */
  readonly batches: number
  /** In how many milliseconds to go on painting; null if there is nothing more to do for now. */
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
  /** The picture of an earlier zoom: the last one that covered the whole map. */
  #last = new Plate()
  #isCovered = false
  /** Whether the picture shows any district yet. */
  #isBegun = false
  #zoomedAt = 0
  /** When the user last moved the map, or the survey was last being read. */
  #busyAt = 0
  /** The tile that is being painted. */
  #work: Work | null = null

  constructor(box: HTMLElement) {
    box.replaceChildren(this.#last.box, this.#now.box)
  }

  /** Draws the ground, as far as it is painted, and paints some more. */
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
    // While the user is still zooming, nobody would see this zoom's tiles.
    const isPassing = this.#last.level !== null && performance.now() - this.#zoomedAt < REST_MS
    const tiles = middleFirst(tilesInSight(level, frame))
    // Paint no borders in advance: they are finer, which makes their tiles large.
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
      // Note once for each zoom that its picture covers the map. What a drag uncovers later is painted in a moment,
      // which costs less than showing the last picture again.
      this.#isCovered ||= tiles.every(([column, row]) => this.#now.factsOf(column, row))
    }
    const isNow = this.#now.level === level
    // Borders are see-through, so two zooms of them at once would be a tangle.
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
   * Keeps the picture that covered the map, and puts the new one over it. Removes tiles out of view, because they would
   * slow down every frame.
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

  /** Paints land just outside the map; returns in how many milliseconds to go on, or null if all is done. */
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
      // Finish every tile, even if newer facts have come in: while the survey is being read, no tile would ever be
      // finished otherwise.
      this.#work ??= this.#next(level, tiles, facts)
      if (!this.#work) return true
      const work = this.#work
      if (!work.isPainted) {
        work.isPainted = work.steps.next().done === true
        if (!work.isPainted) continue
        // Putting a new tile on the page takes time, so while the map moves, that gets a frame of its own.
        if (pace === 'moving') return false
      }
      this.#now.put(this.#sheet, work.column, work.row, work.facts)
      this.#work = null
      if (pace === 'moving') return false
    } while (performance.now() < end)
    return false
  }

  /** Starts on the tile that is most out of date; null if all are up to date. */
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
  // Squares begin and end on whole pixels of the map, so a finer picture would look the same and cost four times as much.
  const ratio = paint === paintBorders ? screen : 1
  if (last?.paint === paint && last.cell === cell && last.ratio === ratio) return last
  return { paint, cell, sector, ratio, squares: Math.max(1, Math.round(TILE / (cell * sector))) }
}

/** Tiles by their place: columns from `left` up to but not including `right`, rows likewise. */
interface Span {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** The tiles that are on the map, or up to `around` pixels outside it. */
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
