// Cells and colours. The canvas may hold a million of them, so both are kept as numbers.

/** 0xrrggbb. */
export type Colour = number
/** A cell's place as one number. */
export type Key = number

/** The colour of a cell that nobody has painted. */
export const BLANK: Colour = 0x141019

const HALF = 2 ** 25
const SPAN = 2 ** 26

export const keyOf = (x: number, y: number): Key => (x + HALF) * SPAN + y + HALF
export const xOf = (key: Key): number => Math.floor(key / SPAN) - HALF
export const yOf = (key: Key): number => (key % SPAN) - HALF

export const colourText = (colour: Colour): string => `#${colour.toString(16).padStart(6, '0')}`
export const colourOf = (text: string): Colour => Number.parseInt(text.slice(1), 16)
export const isColourText = (text: unknown): text is string => typeof text === 'string' && /^#[0-9a-f]{6}$/i.test(text)

/** A box that includes both of its corners. */
export interface Box {
  readonly x0: number
  readonly y0: number
  readonly x1: number
  readonly y1: number
}

export const isIn = (box: Box, x: number, y: number): boolean =>
  x >= box.x0 && x <= box.x1 && y >= box.y0 && y <= box.y1

/** The smallest box around these cells; null if there are none. */
export function boxOf(keys: Iterable<Key>): Box | null {
  let x0 = Infinity
  let y0 = Infinity
  let x1 = -Infinity
  let y1 = -Infinity
  for (const key of keys) {
    const x = xOf(key)
    const y = yOf(key)
    if (x < x0) x0 = x
    if (x > x1) x1 = x
    if (y < y0) y0 = y
    if (y > y1) y1 = y
  }
  return x0 === Infinity ? null : { x0, y0, x1, y1 }
}
