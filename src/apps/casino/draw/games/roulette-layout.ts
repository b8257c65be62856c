// Where everything is on the roulette table. The bets are beside the wheel or below it. On a tall phone they stand
// upright, so that each number is as wide as a thumb.
import { pocketColour, type RouletteSpot } from '../../rules/roulette.ts'
import { POCKET_PAINT } from './roulette-wheel.ts'
import type { DrawnSpot } from './view.ts'

export interface RouletteCell extends DrawnSpot<RouletteSpot> {
  readonly label: string
  readonly fill?: string
  readonly colour?: string
}

interface Grid {
  readonly left: number
  readonly top: number
  /** The width and height of one number on the table. */
  readonly cw: number
  readonly ch: number
  readonly isUpright: boolean
}

interface RouletteLayout {
  readonly wheel: { readonly cx: number; readonly cy: number; readonly radius: number }
  readonly cells: readonly RouletteCell[]
  /** Where the result is written: the middle (`x`) and the top (`y`) of its first line, and how wide it may be. */
  readonly said: { readonly x: number; readonly y: number; readonly room: number }
  /** Left edge and width of all bets together. */
  readonly left: number
  readonly across: number
}

/** The least height of a narrow view in which the bets stand upright. */
const TALL = 260
/**
 * The least height of a narrow view with room for a line under the bets. In a lower one, the result is next to the
 * wheel.
 */
const LOW = 160
/** The size of the layout in cells. Its length includes the zeros and the column bets. */
const LONG = 14
const BROAD = 5

const clamp = (value: number, least: number, most: number) => Math.min(most, Math.max(least, Math.floor(value)))

export function layOutRoulette(w: number, top: number, bottom: number): RouletteLayout {
  const span = bottom - top
  const isWide = w >= 300
  const isUpright = !isWide && span >= TALL
  const isLow = !isWide && span < LOW
  const [cols, rows] = isUpright ? [BROAD, LONG] : [LONG, BROAD]
  const cw = isUpright ? Math.floor((w - 8) / cols) : clamp((isWide ? w - 120 : w - 8) / cols, 10, 18)
  // The cells may become higher in a narrow view than in a wide one.
  const ch = isUpright
    ? clamp((span - 104) / rows, 13, 20)
    : clamp((isWide ? span - 26 : span - (isLow ? 75 : 96)) / rows, 10, isWide ? 16 : 20)
  const below = span - rows * ch - (isUpright ? 38 : isLow ? 20 : 42)
  const radius = isWide ? clamp(Math.min(110, span - 30) / 2, 24, 52) : clamp(below / 2, 22, isUpright ? 52 : 40)
  const across = cols * cw
  const left = isWide ? Math.min(w - across - 6, 16 + 2 * radius) : Math.round((w - across) / 2)
  const cx = isWide ? 8 + radius : isLow ? left + radius + 2 : Math.round(w / 2)
  const cy = top + (isWide ? 18 : 14) + radius
  const grid = { left, top: isWide ? top + 16 : cy + radius + (isLow ? 5 : 10), cw, ch, isUpright }
  const beside = cx + radius + 6
  const said = isLow
    ? { x: (beside + left + across) / 2, y: cy - 6, room: left + across - beside }
    : { x: left + across / 2, y: Math.min(bottom - 8, grid.top + rows * ch + 6), room: isWide ? across : w }
  return { wheel: { cx, cy, radius }, cells: cellsOf(grid), said, left, across }
}

const CHANCES = [
  ['low', '1-18'],
  ['even', 'EVEN'],
  ['red', '', POCKET_PAINT.red],
  ['black', '', POCKET_PAINT.black],
  ['odd', 'ODD'],
  ['high', '19-36'],
] as const

function cellsOf({ left, top, cw, ch, isUpright }: Grid): readonly RouletteCell[] {
  /**
   * Places a cell, whether the layout lies flat or stands upright. `along` is the distance from the end with the zeros.
   * `across` is the distance from the long side with the numbers 3, 6, 9 and so on.
   */
  const cell = (what: RouletteSpot, along: number, across: number, long: number, label: string, broad = 1) => {
    const [col, row, wide, high] = isUpright
      ? [BROAD - across - broad, along, broad, long]
      : [along, across, long, broad]
    const x = Math.floor(col * cw)
    const y = Math.floor(row * ch)
    const right = Math.floor((col + wide) * cw)
    const foot = Math.floor((row + high) * ch)
    return { what, x: left + x, y: top + y, w: right - x + 1, h: foot - y + 1, label }
  }
  return [
    { ...cell({ kind: 'number', n: 0 }, 0, 0, 1, '0', 1.5), fill: POCKET_PAINT.green },
    { ...cell({ kind: 'number', n: 37 }, 0, 1.5, 1, '00', 1.5), fill: POCKET_PAINT.green },
    ...Array.from({ length: 36 }, (_, i) => ({
      ...cell({ kind: 'number', n: i + 1 }, 1 + Math.floor(i / 3), 2 - (i % 3), 1, String(i + 1)),
      fill: POCKET_PAINT[pocketColour(i + 1)],
    })),
    ...[3, 2, 1].map((c, row) => ({ ...cell({ kind: 'column', c }, 13, row, 1, '2:1'), colour: '#f0c040' })),
    ...['1ST 12', '2ND 12', '3RD 12'].map((label, i) => cell({ kind: 'dozen', d: i + 1 }, 1 + 4 * i, 3, 4, label)),
    ...CHANCES.map(([kind, label, fill], i) => ({
      ...cell({ kind }, 1 + 2 * i, 4, 2, label),
      ...(fill && { fill }),
    })),
  ]
}
