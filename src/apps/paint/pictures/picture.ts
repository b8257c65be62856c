// Prepares pictures for the canvas: finds out what kind they are, turns them, and changes their size.
import type { Colour } from '../canvas/cells.ts'

/** Four bytes a pixel, rows from the top. */
export interface Picture {
  readonly w: number
  readonly h: number
  readonly data: Uint8ClampedArray
}

/** Cells row by row; `null` is blank. */
export interface Clip {
  readonly w: number
  readonly h: number
  readonly px: readonly (Colour | null)[]
}

/** A pixel with less alpha than this counts as blank. */
const OPAQUE = 128

const isOpaque = ({ data }: Picture, i: number) => (data[4 * i + 3] ?? 0) >= OPAQUE
const colourAt = ({ data }: Picture, i: number): Colour =>
  ((data[4 * i] ?? 0) << 16) | ((data[4 * i + 1] ?? 0) << 8) | (data[4 * i + 2] ?? 0)

const greatestCommon = (a: number, b: number): number => (b === 0 ? a : greatestCommon(b, a % b))

/**
 * How large each pixel is in pixel art that was enlarged, for example 3 if everything consists of squares of 3 by 3.
 * Returns 1 for any other picture.
 */
function blockOf(picture: Picture): number {
  const { w, h } = picture
  const isAlike = (i: number, j: number) =>
    isOpaque(picture, i) ? isOpaque(picture, j) && colourAt(picture, i) === colourAt(picture, j) : !isOpaque(picture, j)
  let block = 0
  let borders = 0
  const walk = (lines: number, long: number, at: (line: number, step: number) => number) => {
    for (let line = 0; line < lines && block !== 1; line++) {
      let run = 1
      for (let step = 1; step <= long; step++) {
        if (step < long && isAlike(at(line, step - 1), at(line, step))) {
          run++
          continue
        }
        block = greatestCommon(block, run)
        if (step < long) borders++
        run = 1
      }
    }
  }
  walk(h, w, (y, x) => y * w + x)
  walk(w, h, (x, y) => y * w + x)
  return block > 1 && borders > 0 && w % block === 0 && h % block === 0 ? block : 1
}

const FEW = 256

function hasFewColours(picture: Picture): boolean {
  const colours = new Set<Colour>()
  for (let i = 0; i < picture.w * picture.h && colours.size <= FEW; i++)
    if (isOpaque(picture, i)) colours.add(colourAt(picture, i))
  return colours.size <= FEW
}

export interface Look {
  readonly w: number
  readonly h: number
  /**
   * Whether each cell takes the colour of one pixel, as pixel art needs it. Otherwise it takes the average of its
   * pixels, which suits photos.
   */
  readonly isHard: boolean
  readonly flipX: boolean
  readonly flipY: boolean
  /** Quarter turns, clockwise. */
  readonly turn: number
}

export const SIDE_MOST = 1024

const quarters = (turn: number) => ((turn % 4) + 4) % 4

/** Turns the picture first, then flips it. */
export function turned(picture: Picture, { turn, flipX, flipY }: Pick<Look, 'turn' | 'flipX' | 'flipY'>): Picture {
  const t = quarters(turn)
  if (t === 0 && !flipX && !flipY) return picture
  const { w, h } = picture
  const [wide, high] = t % 2 ? [h, w] : [w, h]
  const from = new Uint32Array(picture.data.buffer, picture.data.byteOffset, w * h)
  const to = new Uint32Array(wide * high)
  for (let row = 0; row < high; row++)
    for (let column = 0; column < wide; column++) {
      const x = flipX ? wide - 1 - column : column
      const y = flipY ? high - 1 - row : row
      const [sx, sy] = [
        [x, y],
        [y, h - 1 - x],
        [w - 1 - x, h - 1 - y],
        [w - 1 - y, x],
      ][t] as [number, number]
      to[row * wide + column] = from[sy * w + sx] as number
    }
  return { w: wide, h: high, data: new Uint8ClampedArray(to.buffer) }
}

/**
 * Brings a picture to `w` by `h` cells. "Hard" takes the pixel in the middle of each cell, "soft" the average of all
 * its pixels.
 */
function resampled(picture: Picture, w: number, h: number, isHard: boolean): Clip {
  const px = Array.from({ length: w * h }, (_, i) => {
    const column = i % w
    const row = Math.floor(i / w)
    if (!isHard) return meanOf(picture, column / w, row / h, 1 / w, 1 / h)
    const at = Math.floor(((row + 0.5) * picture.h) / h) * picture.w + Math.floor(((column + 0.5) * picture.w) / w)
    return isOpaque(picture, at) ? colourAt(picture, at) : null
  })
  return { w, h, px }
}

/** The average colour of a part of the picture, weighted by opacity; null if that part is mostly transparent. */
function meanOf(picture: Picture, left: number, top: number, wide: number, high: number): Colour | null {
  const { w, h, data } = picture
  const span = (from: number, size: number, most: number) => {
    const first = Math.min(most - 1, Math.floor(from * most))
    return [first, Math.max(first + 1, Math.min(most, Math.round((from + size) * most)))] as const
  }
  const [x0, x1] = span(left, wide, w)
  const [y0, y1] = span(top, high, h)
  let red = 0
  let green = 0
  let blue = 0
  let alpha = 0
  for (let y = y0; y < y1; y++)
    for (let x = x0; x < x1; x++) {
      const i = 4 * (y * w + x)
      const part = data[i + 3] ?? 0
      red += part * (data[i] ?? 0)
      green += part * (data[i + 1] ?? 0)
      blue += part * (data[i + 2] ?? 0)
      alpha += part
    }
  if (alpha < OPAQUE * (x1 - x0) * (y1 - y0)) return null
  return (Math.round(red / alpha) << 16) | (Math.round(green / alpha) << 8) | Math.round(blue / alpha)
}

export const inkOf = ({ px }: Clip): number => px.reduce<number>((sum, colour) => sum + (colour === null ? 0 : 1), 0)

/** Turns what was copied from the canvas into a picture. */
export function pictureOf({ w, h, px }: Clip): Picture {
  const data = new Uint8ClampedArray(4 * w * h)
  for (const [i, colour] of px.entries())
    if (colour !== null) data.set([colour >> 16, (colour >> 8) & 255, colour & 255, 255], 4 * i)
  return { w, h, data }
}

/**
 * The look that a picture starts with. `block` says how large each pixel of enlarged pixel art was drawn. It is 1 for
 * other pictures, and for copies from the canvas, which keep their size.
 */
export function firstLook(picture: Picture, isCopy: boolean): { readonly look: Look; readonly block: number } {
  const block = blockOf(picture)
  const isHard = block > 1 || hasFewColours(picture) || Math.max(picture.w, picture.h) <= 128
  const scale = isCopy ? 1 : block
  const w = picture.w / scale
  const h = picture.h / scale
  const longer = Math.max(w, h)
  const shrink = !isCopy && longer > (block > 1 ? 256 : 64) ? 64 / longer : 1
  const side = (length: number) => Math.max(1, Math.round(length * shrink))
  return { block: scale, look: { w: side(w), h: side(h), isHard, flipX: false, flipY: false, turn: 0 } }
}

/** The look after a change; a quarter turn swaps width and height. */
export function withLook(look: Look, change: Partial<Look>): Look {
  const isSwapped = change.turn !== undefined && change.w === undefined && (change.turn - look.turn) % 2 !== 0
  const next = { ...look, ...(isSwapped && { w: look.h, h: look.w }), ...change }
  const side = (length: number) => Math.min(SIDE_MOST, Math.max(1, Math.round(length)))
  return { ...next, w: side(next.w), h: side(next.h) }
}

export const clipOf = (picture: Picture, look: Look): Clip =>
  resampled(turned(picture, look), look.w, look.h, look.isHard)
