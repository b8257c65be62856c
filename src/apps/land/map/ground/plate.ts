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

export type Place = readonly [column: number, row: number]

interface Tile {
  readonly canvas: HTMLCanvasElement
  /** All that it shows. */
  facts: Facts
}

/** Where a canvas waits that shows nothing: to hide it would have the page painted anew. */
const ASIDE = '-100000px'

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

const press = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1)

/** Shows a finished picture: it costs a moving page nothing, while a canvas that can be drawn on is copied for each frame. */
function print(canvas: HTMLCanvasElement, picture: ImageData, wide: number, high: number): void {
  // All are of one size, or the page would be laid out anew; what reaches into the next one's place stays clear.
  for (const sized of press ? [canvas, press] : [canvas]) {
    if (sized.width !== picture.width) sized.width = picture.width
    if (sized.height !== picture.height) sized.height = picture.height
  }
  press?.getContext('2d')?.putImageData(picture, 0, 0, 0, 0, wide, high)
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(press?.transferToImageBitmap() ?? null)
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
    tile.canvas.style.left = ASIDE
    this.#spare.push(tile.canvas)
  }

  factsOf(column: number, row: number): Facts | undefined {
    return this.#tiles.get(`${column} ${row}`)?.facts
  }

  put(sheet: Sheet, column: number, row: number, facts: Facts): void {
    const level = this.#level
    if (!level) return
    const key = `${column} ${row}`
    const canvas = this.#tiles.get(key)?.canvas ?? this.#spare.pop() ?? document.createElement('canvas')
    if (!canvas.parentNode) this.box.append(canvas)
    const x = pixelAt(level, column)
    const y = pixelAt(level, row)
    // A sheet is up to a pixel larger than its place.
    const wide = pixelAt(level, column + 1) - x
    const high = pixelAt(level, row + 1) - y
    const picture = new ImageData(new Uint8ClampedArray(sheet.pixels.buffer), sheet.width, sheet.height)
    print(canvas, picture, wide, high)
    canvas.style.left = `${x}px`
    canvas.style.top = `${y}px`
    this.#tiles.set(key, { canvas, facts })
  }

  /** Nothing on a tile has changed since it was painted. */
  renew(column: number, row: number, facts: Facts): void {
    const tile = this.#tiles.get(`${column} ${row}`)
    if (tile) tile.facts = facts
  }

  /** Lets go of all other tiles. */
  trim(kept: readonly Place[]): void {
    if (this.#tiles.size <= kept.length) return
    const keys = new Set(kept.map(([column, row]) => `${column} ${row}`))
    for (const key of [...this.#tiles.keys()]) if (!keys.has(key)) this.#drop(key)
  }

  /** Takes canvases that show nothing off the page. */
  clear(): void {
    for (const canvas of this.#spare) canvas.remove()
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
