// A picture of the canvas with one pixel for each cell. Single cells are written into memory; each frame then draws the
// part that changed.
import { type Box, type Colour, type Key, xOf, yOf } from '../canvas/cells.ts'

export type Layer = ReturnType<typeof newLayer>

/** Memory holds the bytes in this order: red, green, blue, alpha. */
const word = (colour: Colour): number =>
  (0xff000000 | ((colour & 0xff) << 16) | (colour & 0xff00) | (colour >> 16)) >>> 0

export function newLayer({ x0, y0, x1, y1 }: Box, ground: Colour | null) {
  const width = x1 - x0 + 1
  const height = y1 - y0 + 1
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  const pen = canvas.getContext('2d')
  const dots = new ImageData(width, height)
  const words = new Uint32Array(dots.data.buffer)
  const empty = ground === null ? 0 : word(ground)
  words.fill(empty)
  let left = 0
  let top = 0
  let right = width - 1
  let bottom = height - 1

  const touch = (x: number, y: number) => {
    if (x < left) left = x
    if (x > right) right = x
    if (y < top) top = y
    if (y > bottom) bottom = y
  }

  return {
    canvas,
    put(key: Key, colour: Colour | undefined) {
      const x = xOf(key) - x0
      const y = yOf(key) - y0
      if (x < 0 || y < 0 || x >= width || y >= height) return
      words[y * width + x] = colour === undefined ? empty : word(colour)
      touch(x, y)
    },
    push() {
      if (right < left) return
      pen?.putImageData(dots, 0, 0, left, top, right - left + 1, bottom - top + 1)
      left = top = Number.POSITIVE_INFINITY
      right = bottom = -1
    },
  }
}
