// Small pictures that are written as text, with one letter for each pixel, and lines of single pixels.

/** The colour of each letter. */
const PIXEL_PALETTE: Readonly<Record<string, string>> = {
  k: '#1b1714',
  g: '#3f8f45',
  b: '#6b4a2b',
  c: '#4f9440',
  j: '#2c5d86',
  n: '#cfc5a8',
  s: '#2b3f8f',
  m: '#e9e4d6',
  S: '#f2c6a0',
  v: '#f0b81a',
  X: '#8e97a3',
  o: '#e8742a',
  W: '#d9dde3',
  G: '#245a2c',
  B: '#4a3220',
  C: '#356b2b',
  h: '#cfa77c',
  N: '#958c72',
  t: '#c8b27a',
  a: '#d6c48e',
  Z: '#d49b76',
  V: '#a8780f',
  K: '#d08a45',
  O: '#b5531c',
  r: '#d0383a',
  l: '#6fb24e',
  y: '#9a968e',
  i: '#bfe3f5',
  H: '#9a3328',
  f: '#e23b3b',
  T: '#97814d',
  A: '#3a2417',
  R: '#962227',
  x: '#b8c3cf',
  J: '#8a4f1e',
  w: '#f6f4ef',
  p: '#7d8590',
  L: '#4a8a36',
  Y: '#66625c',
  I: '#5f9fca',
  d: '#5a3c26',
  F: '#3b6be2',
  u: '#8f6a3e',
  E: '#5b3826',
  q: '#26262e',
  z: '#dfe3e8',
  e: '#111111',
}

/** The letters that have a darker partner, for the shaded side of a picture. */
const SHADES: Readonly<Record<string, string>> = { g: 'G', l: 'L', c: 'C', o: 'O', y: 'Y', i: 'I', n: 'N', t: 'T' }

export interface PixelSprite {
  readonly w: number
  readonly h: number
  /** The picture. Pixels without a colour are transparent. */
  readonly c: HTMLCanvasElement
  /** The sprite's anchor: the pixel that lies on the point at which the sprite is drawn. */
  readonly ax: number
  readonly ay: number
}

export interface PixelSpriteOptions {
  /** Set if the rows are only the left half of the picture, and the right half is its mirror image. */
  readonly half?: boolean
  /** With `half`, draws the right half in darker colours. */
  readonly shade?: boolean
  readonly ax?: number
  readonly ay?: number
}

/** Returns all rows as they will be painted, including the mirrored half. */
export function fullRows(rows: readonly string[], { half, shade }: PixelSpriteOptions): readonly string[] {
  if (!half) return rows
  const darker = (letter: string) => (shade && SHADES[letter]) || letter
  return rows.map((row) => row + [...row].reverse().map(darker).join(''))
}

export function paintPixelSprite(rows: readonly string[], options: PixelSpriteOptions = {}): PixelSprite {
  const whole = fullRows(rows, options)
  const w = Math.max(0, ...whole.map((row) => row.length))
  const h = whole.length
  const c = document.createElement('canvas')
  c.width = w
  c.height = h
  const context = c.getContext('2d')
  whole.forEach((row, y) => {
    ;[...row].forEach((letter, x) => {
      const colour = Object.hasOwn(PIXEL_PALETTE, letter) && PIXEL_PALETTE[letter]
      if (!context || !colour) return
      context.fillStyle = colour
      context.fillRect(x, y, 1, 1)
    })
  })
  return { w, h, c, ax: options.ax ?? Math.floor(w / 2), ay: options.ay ?? h - 1 }
}

/** The part of a canvas that drawing needs. A test can pass a pen of its own instead. */
export type PixelPen = Pick<CanvasRenderingContext2D, 'fillStyle' | 'fillRect'>

/** Draws a line of single pixels, including both ends. Stops after 200 pixels. */
export function drawPixelLine(pen: PixelPen, x0: number, y0: number, x1: number, y1: number, colour: string) {
  pen.fillStyle = colour
  let x = Math.round(x0)
  let y = Math.round(y0)
  const endX = Math.round(x1)
  const endY = Math.round(y1)
  const wide = Math.abs(endX - x)
  const high = Math.abs(endY - y)
  let error = wide - high
  for (let drawn = 0; drawn < 200; drawn++) {
    pen.fillRect(x, y, 1, 1)
    if (x === endX && y === endY) return
    const twice = 2 * error
    if (twice >= -high) {
      error -= high
      x += Math.sign(endX - x)
    }
    if (twice <= wide) {
      error += wide
      y += Math.sign(endY - y)
    }
  }
}
