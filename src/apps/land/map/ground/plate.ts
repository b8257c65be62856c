// The painted tiles for one zoom, side by side in a box. To move or zoom the map, the browser moves and scales this
// box. With one large canvas, it would have to copy the whole canvas for each new tile.
import type { Facts } from '../../data/facts.ts'
import { type Camera, type MapSize, toScreen } from '../camera.ts'
import type { Sheet } from './ink.ts'
import type { Paint } from './tile.ts'

/** What all tiles of a picture have in common: how they are painted, and at which zoom. */
export interface Level {
  readonly paint: Paint
  readonly cell: number
  readonly sector: number
  readonly ratio: number
  /** How many squares wide a tile is. */
  readonly squares: number
}

export type Place = readonly [column: number, row: number]

interface Tile {
  readonly canvas: HTMLCanvasElement
  /** What the tile was painted from, or newer facts that would give the same picture. */
  facts: Facts
}

/**
 * Unused canvases are moved to this place outside the page. Hiding them would make the browser paint the page again.
 */
const ASIDE = '-100000px'

/**
 * Returns how far from district 0 a tile begins, in pixels of the painted picture. This is rounded, so that there are
 * no gaps between tiles.
 */
const pixelAt = ({ squares, sector, cell, ratio }: Level, tile: number): number =>
  Math.round(tile * squares * sector * cell * ratio)

/**
 * Returns where to put the picture on the screen, and how to scale it. The position is that of district 0's upper left
 * corner.
 */
export function placeOf({ cell, ratio }: Level, camera: Camera, size: MapSize) {
  const scale = camera.cell / cell
  const at = toScreen(camera, size, 0, 0)
  // Without scaling, whole pixels keep the picture sharp.
  const sharp = (place: number) => (scale === 1 ? Math.round(place * ratio) / ratio : place)
  return { x: sharp(at.x), y: sharp(at.y), scale }
}

const press = typeof OffscreenCanvas === 'undefined' ? null : new OffscreenCanvas(1, 1)

/**
 * Shows a picture on a canvas. This uses an image bitmap, because a canvas with a drawing context would be copied in
 * each frame while the map moves.
 */
function print(canvas: HTMLCanvasElement, picture: ImageData, wide: number, high: number): void {
  // All tiles of a zoom get canvases of the same size, because changing the size would make the browser lay out the
  // page again. A part that would overlap the next tile is left transparent.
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
  /** Canvases to use again, since making a new one takes longer than painting it. */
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
    // The painted picture can be a pixel larger than the tile, so cut that pixel off.
    const wide = pixelAt(level, column + 1) - x
    const high = pixelAt(level, row + 1) - y
    const picture = new ImageData(new Uint8ClampedArray(sheet.pixels.buffer), sheet.width, sheet.height)
    print(canvas, picture, wide, high)
    canvas.style.left = `${x}px`
    canvas.style.top = `${y}px`
    this.#tiles.set(key, { canvas, facts })
  }

  /** Notes that a tile would look the same if it were painted from these facts. */
  renew(column: number, row: number, facts: Facts): void {
    const tile = this.#tiles.get(`${column} ${row}`)
    if (tile) tile.facts = facts
  }

  /** Removes the tiles that are not in `kept`, but only if there are more tiles than places in `kept`. */
  trim(kept: readonly Place[]): void {
    if (this.#tiles.size <= kept.length) return
    const keys = new Set(kept.map(([column, row]) => `${column} ${row}`))
    for (const key of [...this.#tiles.keys()]) if (!keys.has(key)) this.#drop(key)
  }

  /** Takes unused canvases off the page. */
  clear(): void {
    for (const canvas of this.#spare) canvas.remove()
  }

  /** Moves and scales the picture so that it fits the camera. */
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
