// The ground at one zoom: painted tiles side by side in a box. The page moves and scales the box, so a drag or a zoom paints
// nothing, and what comes in is put beside what is there. One large canvas would be copied whole for each new tile.
import type { Facts } from '../../data/facts.ts'
import { type Camera, type MapSize, toScreen } from '../camera.ts'
import type { Sheet } from './ink.ts'
import type { Paint } from './tile.ts'

/** All tiles of one zoom and look. */
export interface Level {
  readonly paint: Paint
  readonly cell: number
  readonly sector: number
  readonly ratio: number
  /** Squares that a tile is wide. */
  readonly squares: number
}

/** Tiles by their place: columns from `left` up to, but without, `right`. */
export interface Span {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

interface Tile {
  readonly canvas: HTMLCanvasElement
  readonly column: number
  readonly row: number
  facts: Facts
}

/** Tiles out of sight that stay. */
const KEPT = 40

/** Where a tile begins, in pixels of the screen from Genesis on: whole, so that neighbours meet. */
const pixelAt = ({ squares, sector, cell, ratio }: Level, tile: number): number =>
  Math.round(tile * squares * sector * cell * ratio)

/** Where Genesis' corner lies for a picture of a level as the camera sees it now, and how much larger that is shown. */
export function placeOf({ cell, ratio }: Level, camera: Camera, size: MapSize) {
  const scale = camera.cell / cell
  const at = toScreen(camera, size, 0, 0)
  // On whole pixels it stays sharp.
  const sharp = (place: number) => (scale === 1 ? Math.round(place * ratio) / ratio : place)
  return { x: sharp(at.x), y: sharp(at.y), scale }
}

export class Plate {
  readonly box = document.createElement('div')
  #level: Level | null = null
  #isShown = true
  readonly #tiles = new Map<string, Tile>()
  /** Canvases to take again: a new one takes longer than its painting. */
  readonly #spare: HTMLCanvasElement[] = []

  get level(): Level | null {
    return this.#level
  }

  begin(level: Level | null): void {
    if (level === this.#level) return
    this.#level = level
    for (const key of [...this.#tiles.keys()]) this.#drop(key)
  }

  #drop(key: string): void {
    const tile = this.#tiles.get(key)
    if (!tile) return
    this.#tiles.delete(key)
    tile.canvas.style.display = 'none'
    this.#spare.push(tile.canvas)
  }

  factsOf(column: number, row: number): Facts | undefined {
    return this.#tiles.get(`${column} ${row}`)?.facts
  }

  put(sheet: Sheet, column: number, row: number, facts: Facts): void {
    const level = this.#level
    if (!level) return
    const key = `${column} ${row}`
    const canvas = this.#tiles.get(key)?.canvas ?? this.#newCanvas()
    const [x, y] = [pixelAt(level, column), pixelAt(level, row)]
    // A sheet is up to a pixel larger than its place.
    const [wide, high] = [pixelAt(level, column + 1) - x, pixelAt(level, row + 1) - y]
    if (canvas.width !== wide) canvas.width = wide
    if (canvas.height !== high) canvas.height = high
    const pixels = new ImageData(new Uint8ClampedArray(sheet.pixels.buffer), sheet.width, sheet.height)
    canvas.getContext('2d', { willReadFrequently: true })?.putImageData(pixels, 0, 0)
    canvas.style.cssText = `left:${x}px;top:${y}px`
    this.#tiles.set(key, { canvas, column, row, facts })
  }

  #newCanvas(): HTMLCanvasElement {
    const canvas = this.#spare.pop() ?? document.createElement('canvas')
    if (!canvas.parentNode) this.box.append(canvas)
    return canvas
  }

  /** Lets go of tiles that are far from what is in sight. */
  trim({ left, top, right, bottom }: Span): void {
    const most = (right - left) * (bottom - top) + KEPT
    for (const [key, { column, row }] of this.#tiles) {
      if (this.#tiles.size <= most) return
      if (column < left || column >= right || row < top || row >= bottom) this.#drop(key)
    }
  }

  /** Lays the picture where its land is now. */
  place(camera: Camera, size: MapSize): void {
    if (!this.#level || !this.#isShown) return
    const { x, y, scale } = placeOf(this.#level, camera, size)
    this.box.style.transform = `translate(${x}px, ${y}px) scale(${scale / this.#level.ratio})`
  }

  show(shown: boolean): void {
    if (shown === this.#isShown) return
    this.#isShown = shown
    this.box.style.display = shown ? '' : 'none'
  }
}
