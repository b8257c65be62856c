// What several public buildings have: colours, rows of panes, columns.
import { hexRgb, type Rgb } from '../../../map/sprites/colours.ts'
import type { ByEra } from '../../../sim/rules/calendar.ts'
import type { IsoPen, Panes, Span } from '../../pen/iso-pen.ts'

export const YARD_PAVING: Rgb = hexRgb('#a9a59c')
export const YARD_GRASS: Rgb = hexRgb('#6c9a45')
export const YARD_SQUARE: Rgb = hexRgb('#cfc6b4')
export const YARD_SAND: Rgb = hexRgb('#d8c48e')

export const byEra = (a: string, b: string, c: string, d: string): ByEra<Rgb> => [
  hexRgb(a),
  hexRgb(b),
  hexRgb(c),
  hexRgb(d),
]

interface Row extends Pick<Panes, 'seed' | 'lit' | 'dark' | 'bright'> {
  readonly many?: number
  readonly step?: number
}

/** Rows of window panes on a wall that faces +v. */
export const front = (pen: IsoPen, along: Span, at: number, up: Span, row: Row): void =>
  pen.windows({ side: 'S', along, at, up, many: 4, ...row })

/** Columns in front of a wall that faces +v. */
export function columns(pen: IsoPen, [from, to]: Span, at: number, high: number, many: number, colour: string): void {
  for (let k = 0; k < many; k++) {
    const u = from + ((to - from) * k) / (many - 1)
    pen.line(
      [
        [u, at, 1],
        [u, at, high],
      ],
      colour,
      2,
    )
  }
}

/** A flat rectangle, `z` pixels above the ground. */
export const ground = (pen: IsoPen, [left, right]: Span, [back, end]: Span, colour: string, z = 0): void =>
  pen.fill(
    [
      [left, back, z],
      [right, back, z],
      [right, end, z],
      [left, end, z],
    ],
    colour,
  )

/** An upright panel that faces +v: a door, a sign, a screen. */
export const board = (pen: IsoPen, [left, right]: Span, at: number, [low, high]: Span, colour: string): void =>
  pen.fill(
    [
      [left, at, low],
      [right, at, low],
      [right, at, high],
      [left, at, high],
    ],
    colour,
  )
