// Pictures from files, and words as pictures.
import { Failure } from '#common/errors.ts'
import { boxOf, type Colour, colourText, type Key, keyOf, xOf, yOf } from '../canvas/cells.ts'
import type { Clip, Picture } from './picture.ts'

/**
 * The longest side, in pixels, that a picture keeps after reading.
 */
const LONGEST = 2048

/**
 * Decodes the file, shrinks it if needed by drawing it on a canvas, and returns the pixels as RGBA
 * bytes, row by row. A file that the browser cannot decode ends in a `Failure`.
 */
export async function readPicture(file: Blob): Promise<Picture> {
  const bitmap = await createImageBitmap(file).catch(() => null)
  if (!bitmap) throw new Failure('invalid', 'That picture could not be read.')
  // The cap of 1 keeps small pictures at their own size. A picture of 4096 by 1024 gets scale 0.5
  // and becomes 2048 by 512.
  const scale = Math.min(1, LONGEST / Math.max(bitmap.width, bitmap.height))
  // In a very thin picture the short side could round to 0, and `getImageData` throws on an empty
  // area: 8192 by 1 has scale 0.25, so its height is held at 1.
  const [w, h] = [bitmap.width, bitmap.height].map((side) => Math.max(1, Math.round(side * scale))) as [number, number]
  const pen = penFor(w, h)
  pen.imageSmoothingEnabled = scale < 1
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(bitmap, 0, 0, w, h)
  bitmap.close()
  return { w, h, data: pen.getImageData(0, 0, w, h).data }
}

function penFor(width: number, height: number): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  return canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D
}

/** Draws a clip with one pixel for each cell; blank cells stay transparent. */
export function drawnClip({ w, h, px }: Clip): HTMLCanvasElement {
  const pen = penFor(w, h)
  for (const [i, colour] of px.entries()) {
    if (colour === null) continue
    pen.fillStyle = colourText(colour)
    // Cells lie row by row: with `w` 3, index 7 is at x 1, y 2.
    pen.fillRect(i % w, Math.floor(i / w), 1, 1)
  }
  return pen.canvas
}

export const FONTS = {
  Mono: '"JetBrains Mono Variable", ui-monospace, monospace',
  Sans: '"Inter Variable", system-ui, sans-serif',
  Serif: 'Georgia, serif',
} as const

export interface Words {
  readonly text: string
  readonly px: number
  readonly font: keyof typeof FONTS
  readonly isBold: boolean
}

export const TEXT_SIZES = [8, 10, 12, 16, 20, 24, 32, 48, 64]
export const NO_WORDS: Clip = { w: 1, h: 1, px: [null] }

/** Browsers draw nothing on a canvas that is much wider than this. */
const WIDEST = 8192

/** Draws words in one colour, and cuts off the empty space around them. */
export function inkedWords({ text, px: size, font, isBold }: Words, colour: Colour): Clip {
  if (!text.trim()) return NO_WORDS
  const style = `${isBold ? 700 : 400} ${size}px ${FONTS[font]}`
  const ruler = penFor(1, 1)
  ruler.font = style
  // The 4 extra pixels leave a margin of 2 on both sides, as the text is drawn at 2, 2.
  const w = Math.min(WIDEST, Math.ceil(ruler.measureText(text).width) + 4)
  const h = Math.ceil(size * 1.4) + 4
  const pen = penFor(w, h)
  pen.font = style
  pen.textBaseline = 'top'
  pen.fillStyle = '#fff'
  pen.fillText(text, 2, 2)
  const { data } = pen.getImageData(0, 0, w, h)
  const ink: Key[] = []
  // Each pixel has four bytes, alpha last. Pixels at least half opaque become ink and fainter ones
  // are dropped, so smoothed edges turn into full cells or none.
  for (let i = 0; i < w * h; i++) if ((data[4 * i + 3] ?? 0) >= 128) ink.push(keyOf(i % w, Math.floor(i / w)))
  const box = boxOf(ink)
  if (!box) return NO_WORDS
  const wide = box.x1 - box.x0 + 1
  const high = box.y1 - box.y0 + 1
  const px: (Colour | null)[] = Array(wide * high).fill(null)
  // Moves the ink so that the box's upper left corner becomes index 0.
  for (const key of ink) px[(yOf(key) - box.y0) * wide + xOf(key) - box.x0] = colour
  return { w: wide, h: high, px }
}
