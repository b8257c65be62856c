// Textures that are painted on a canvas, and tools for painting them.
import {
  CanvasTexture,
  DataTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  RepeatWrapping,
  SRGBColorSpace,
  type Texture,
} from 'three'
import type { Breathe } from '#common/clock.ts'

export type Pen = CanvasRenderingContext2D
export type Painter = (pen: Pen, width: number, height: number) => void

/** The app's own font comes first, so that signs in the worlds look like the rest of the app. */
export const UI_FONT =
  '"Inter Variable", system-ui, -apple-system, "Segoe UI", Roboto, "Helvetica Neue", Arial, sans-serif'
export const SIGN_FONT = 'Georgia, "Times New Roman", serif'

interface TextureOptions {
  /** How often the texture repeats on the surface, in each direction. */
  repeat?: readonly [number, number]
  /** How sharp the texture stays when seen at a flat angle. */
  sharp?: number
}

/** Returns an empty texture. It can be painted later, or in parts, on its `image`. */
export function blankTexture(width: number, height: number, { repeat, sharp = 4 }: TextureOptions = {}): CanvasTexture {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return withLook(new CanvasTexture(canvas), { repeat, sharp })
}

function withLook<Made extends Texture>(texture: Made, { repeat, sharp = 4 }: TextureOptions): Made {
  texture.colorSpace = SRGBColorSpace
  texture.anisotropy = sharp
  if (repeat) {
    texture.wrapS = texture.wrapT = RepeatWrapping
    texture.repeat.set(...repeat)
  }
  return texture
}

/** Returns a texture that keeps these pixels. Their lowest row comes first, unlike that of `getImageData`. */
export function pixelTexture(
  pixels: Uint8Array | Uint8ClampedArray,
  width: number,
  options: TextureOptions = {},
): DataTexture {
  // Don't turn the rows over with `flipY`: Firefox may refuse to do that with an array, and the texture stays black.
  const texture = withLook(new DataTexture(pixels, width, pixels.length / (4 * width)), options)
  return Object.assign(texture, {
    minFilter: LinearMipmapLinearFilter,
    magFilter: LinearFilter,
    generateMipmaps: true,
    needsUpdate: true,
  })
}

/** Puts rows that `getImageData` has read into the pixels of a texture. `top` is the place of the first one. */
function putRows(pixels: Uint8Array, { data, width }: ImageData, top: number): void {
  const line = 4 * width
  for (let at = 0, low = pixels.length - line * (top + 1); at < data.length; at += line, low -= line)
    pixels.set(data.subarray(at, at + line), low)
}

/** How many pixels of a large texture to paint at a time. */
const STRIP = 256 * 1024
/** How many rows to paint above and below a strip, so that shapes look the same across its border. */
const BORDER = 8

/**
 * Paints a large texture in strips on one small canvas, because browsers stop for too long to find memory for a large
 * one. The painter is called for each strip, and must paint the same every time. It can leave out what lies above the
 * row `top` or below the row `end`.
 */
export async function paintedInStrips(
  width: number,
  height: number,
  painter: (pen: Pen, top: number, end: number) => Promise<void> | void,
  options: TextureOptions,
  breathe: Breathe,
): Promise<DataTexture> {
  const pixels = new Uint8Array(4 * width * height)
  const canvas = document.createElement('canvas')
  const rows = STRIP / width
  canvas.width = width
  canvas.height = rows + 2 * BORDER
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  for (let top = 0; pen && top < height; top += rows) {
    pen.setTransform(1, 0, 0, 1, 0, 0)
    pen.clearRect(0, 0, width, canvas.height)
    await breathe()
    pen.translate(0, BORDER - top)
    await painter(pen, top - BORDER, top + rows + BORDER)
    await breathe()
    for (let row = 0; row < rows; row += rows / 4) {
      putRows(pixels, pen.getImageData(0, BORDER + row, width, rows / 4), top + row)
      await breathe()
    }
  }
  return pixelTexture(pixels, width, options)
}

export function paintedTexture(
  width: number,
  height: number,
  painter: Painter,
  options?: TextureOptions,
): CanvasTexture {
  const texture = blankTexture(width, height, options)
  const pen = texture.image.getContext('2d')
  if (pen) painter(pen, width, height)
  return texture
}

/** Makes a source of numbers that look random, but are the same on every device for the same seed (Park–Miller). */
export function parkMiller(seed: number): () => number {
  let at = seed
  return () => {
    at = (at * 16807) % 2147483647
    return at
  }
}

export const hsl = (hue: number, saturation: number, lightness: number, alpha = 1): string =>
  `hsl(${hue} ${Math.round(saturation * 100)}% ${Math.round(lightness * 100)}% / ${alpha})`

/**
 * Makes the font smaller by two pixels at a time until the text fits, or until the font is no larger than `least`.
 * Returns the font's size, and leaves the pen with this font.
 */
export function fitText(
  pen: Pen,
  text: string,
  width: number,
  weight: number,
  font: string,
  from: number,
  least: number,
): number {
  let size = from
  const set = () => {
    pen.font = `${weight} ${size}px ${font}`
  }
  set()
  while (size > least && pen.measureText(text).width > width) {
    size -= 2
    set()
  }
  return size
}

/**
 * Breaks a text into at most `most` lines of a given width. A word that is too long for one line goes on in the next.
 * If the text needs more lines, the last one ends in "…".
 */
export function wrapLines(pen: Pen, text: string, width: number, most: number): string[] {
  const fits = (line: string) => pen.measureText(line).width <= width
  /** Returns how many characters fit on a line that ends in `end`; at least one. */
  const start = (signs: readonly string[], end = '') => {
    let many = 1
    while (many < signs.length && fits(signs.slice(0, many + 1).join('') + end)) many++
    return many
  }
  const lines: string[] = []
  let line = ''
  for (const word of text.split(/\s+/)) {
    const longer = line ? `${line} ${word}` : word
    if (fits(longer)) {
      line = longer
      continue
    }
    if (line) lines.push(line)
    const rest = [...word]
    while (lines.length <= most && !fits(rest.join(''))) lines.push(rest.splice(0, start(rest)).join(''))
    line = rest.join('')
    if (lines.length > most) break
  }
  if (line) lines.push(line)
  if (lines.length <= most) return lines
  const last = [...(lines[most - 1] ?? '')]
  return [...lines.slice(0, most - 1), `${last.slice(0, start(last, '…')).join('')}…`]
}
