// One piece of the map's ground: some squares of districts, painted into a sheet of their own.
import type { Facts } from '../../data/facts.ts'
import type { Sheet } from './ink.ts'

export interface Tile {
  readonly sheet: Sheet
  /** The first cell, and how many squares it is wide and high. */
  readonly x: number
  readonly y: number
  readonly squares: number
  /** Districts that a square is wide. */
  readonly sector: number
  /** Pixels of the map for a district, and of the screen for one of those. */
  readonly cell: number
  readonly ratio: number
}

/** Paints in steps: whoever lets it may stop after each of them, and go on in the next frame. */
export type Paint = (tile: Tile, facts: Facts) => Iterator<void>

/** Where a square begins in its sheet, and where the last one ends: far enough that no gap shows before the next tile. */
export function edgeOf(
  { sector, cell, ratio, squares }: Pick<Tile, 'sector' | 'cell' | 'ratio' | 'squares'>,
  square: number,
): number {
  const at = square * sector * cell * ratio
  return square === squares ? Math.ceil(at) : Math.round(at)
}
