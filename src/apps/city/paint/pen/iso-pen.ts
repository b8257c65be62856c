// The pen that a building is drawn with: one kind paints it on the map, another builds it for the streets. A place is
// (u, v) in tiles from the lot's corner, with u down to the right and v down to the left. Heights are in map pixels.
import { cellHash, type Rgb } from '../../map/sprites/colours.ts'

export type Span = readonly [from: number, to: number]
export type Spot2 = readonly [u: number, v: number]
export type LotPoint = readonly [u: number, v: number, z?: number]

/** Rows of window panes on a wall that faces +v ("S") or +u ("E"). */
export interface Panes {
  readonly side: 'S' | 'E'
  /** Where the rows begin and end along the wall (`along`), and where the wall stands (`at`). */
  readonly along: Span
  readonly at: number
  readonly up: Span
  readonly seed: number
  /** Percent of the panes that are lit. */
  readonly lit: number
  readonly dark: string
  readonly bright: string
  /** How many panes there are along a tile, and how many pixels from one row to the next. */
  readonly many?: number
  readonly step?: number
}

export interface IsoPen {
  fill(points: readonly LotPoint[], colour: string): void
  line(points: readonly LotPoint[], colour: string, width?: number): void
  box(u: Span, v: Span, z: Span, colour: Rgb, top?: Rgb): void
  windows(panes: Panes): void
  /** A pitched roof; its ridge runs along the axis. */
  gable(u: Span, v: Span, z: number, rise: number, axis: 'u' | 'v', roof: Rgb, wall: Rgb): void
  hip(u: Span, v: Span, z: number, rise: number, colour: Rgb): void
  /** The radius is in tiles. */
  cyl(at: Spot2, radius: number, z: Span, colour: Rgb, top?: Rgb): void
  dome(at: Spot2, radius: number, z: number, colour: Rgb): void
}

const PANE_HIGH = 3

/**
 * Calls `put` for each pane, with its place along the wall, its height, and whether it is lit. The map and the streets
 * light the same panes.
 */
export function layPanes(
  { along: [from, to], up: [low, high], seed, lit, many = 6, step = 6 }: Panes,
  put: (along: Span, up: Span, isLit: boolean) => void,
): void {
  const columns = Math.max(1, Math.round((to - from) * many))
  const wide = (to - from) / columns
  for (let row = low + 3; row + PANE_HIGH <= high - 2; row += step)
    for (let column = 0; column < columns; column++) {
      const start = from + wide * column
      const isLit = cellHash(column, row, seed) % 100 < lit
      put([start + 0.28 * wide, start + 0.72 * wide], [row, row + PANE_HIGH], isLit)
    }
}
