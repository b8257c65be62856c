// Capitals, figures and a few signs, three pixels wide and five high.
import type { PixelPen } from './pixel-sprite.ts'

/** Five rows of three pixels, from the top. A 1 is a painted pixel. */
const ROWS = {
  A: '010 101 111 101 101',
  B: '110 101 110 101 110',
  C: '011 100 100 100 011',
  D: '110 101 101 101 110',
  E: '111 100 110 100 111',
  F: '111 100 110 100 100',
  G: '011 100 101 101 011',
  H: '101 101 111 101 101',
  I: '111 010 010 010 111',
  J: '001 001 001 101 010',
  K: '101 101 110 101 101',
  L: '100 100 100 100 111',
  M: '101 111 111 101 101',
  N: '110 101 101 101 101',
  O: '010 101 101 101 010',
  P: '110 101 110 100 100',
  Q: '010 101 101 110 011',
  R: '110 101 110 101 101',
  S: '011 100 010 001 110',
  T: '111 010 010 010 010',
  U: '101 101 101 101 111',
  V: '101 101 101 101 010',
  W: '101 101 111 111 101',
  X: '101 101 010 101 101',
  Y: '101 101 010 010 010',
  Z: '111 001 010 100 111',
  0: '111 101 101 101 111',
  1: '010 110 010 010 111',
  2: '110 001 010 100 111',
  3: '110 001 010 001 110',
  4: '101 101 111 001 001',
  5: '111 100 110 001 110',
  6: '011 100 111 101 111',
  7: '111 001 010 010 010',
  8: '111 101 111 101 111',
  9: '111 101 111 001 110',
  ' ': '000 000 000 000 000',
  '.': '000 000 000 000 010',
  ',': '000 000 000 010 100',
  ':': '000 010 000 010 000',
  '-': '000 000 111 000 000',
  '#': '101 111 101 111 101',
  '!': '010 010 010 000 010',
  '?': '110 001 010 000 010',
  $: '011 110 010 011 110',
  "'": '010 010 000 000 000',
  '/': '001 001 010 100 100',
  '+': '000 010 111 010 000',
  '·': '000 000 010 000 000',
}

/** The fifteen pixels of each sign, row by row. */
export const PIXEL_FONT: ReadonlyMap<string, string> = new Map(
  Object.entries(ROWS).map(([sign, rows]) => [sign, rows.replaceAll(' ', '')]),
)
const UNKNOWN = PIXEL_FONT.get('?') ?? ''

/**
 * Writes a text in capitals, from the upper left corner (x, y). A sign that the font lacks becomes "?". Returns the
 * width of the text.
 */
export function drawPixelText(pen: PixelPen, text: string, x: number, y: number, colour: string, scale = 1): number {
  pen.fillStyle = colour
  const left = Math.round(x)
  const top = Math.round(y)
  let at = left
  for (const sign of String(text).toUpperCase()) {
    ;[...(PIXEL_FONT.get(sign) ?? UNKNOWN)].forEach((pixel, i) => {
      if (pixel === '1') pen.fillRect(at + (i % 3) * scale, top + Math.floor(i / 3) * scale, scale, scale)
    })
    at += 4 * scale
  }
  return at - left - scale
}

export const pixelTextWidth = (text: string, scale = 1): number => Math.max(0, text.length * 4 * scale - scale)
