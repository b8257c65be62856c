// One piece of the map's ground: some squares of districts, painted into a sheet of their own.
import type { Facts } from '../../data/facts.ts'
import type { Sheet } from './ink.ts'

export interface Tile {
  readonly sheet: Sheet
  /** The first cell, and how many squares wide and high the tile is. */
  readonly x: number
  readonly y: number
  readonly squares: number
  /** How many districts wide a square is. */
  readonly sector: number
  /** How wide a district is in the map's pixels, and how many of the screen's pixels each of the map's pixels has. */
  readonly cell: number
  readonly ratio: number
}

/** Paints in steps. The caller can stop after any of them, and go on in the next frame. */
export type Paint = (tile: Tile, facts: Facts) => Iterator<void>

/**
 * Where a square begins in its sheet. For the tile's end, this is rounded up, so that there is no gap before the next
 * tile.
 */
export function edgeOf(
  { sector, cell, ratio, squares }: Pick<Tile, 'sector' | 'cell' | 'ratio' | 'squares'>,
  square: number,
): number {
  const at = square * sector * cell * ratio
  return square === squares ? Math.ceil(at) : Math.round(at)
}
