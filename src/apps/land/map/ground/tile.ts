// A tile of the map: a block of squares that is painted into a picture of its own.
import type { Facts } from '../../data/facts.ts'
import type { Sheet } from './ink.ts'

export interface Tile {
  readonly sheet: Sheet
  /** Where the tile's upper left district lies, and how many squares wide and high the tile is. */
  readonly x: number
  readonly y: number
  readonly squares: number
  /** How many districts wide a square is. */
  readonly sector: number
  /** The width of a district in pixels of the map. */
  readonly cell: number
  /** How many pixels wide the tile's picture is for each pixel of the map. */
  readonly ratio: number
}

/** Paints in steps. The caller can stop after any of them, and go on in the next frame. */
export type Paint = (tile: Tile, facts: Facts) => Iterator<void>

/**
 * Returns where a square begins in the tile's picture. The end of the last square is rounded up, so that there is no
 * gap before the next tile.
 */
export function edgeOf(
  { sector, cell, ratio, squares }: Pick<Tile, 'sector' | 'cell' | 'ratio' | 'squares'>,
  square: number,
): number {
  const at = square * sector * cell * ratio
  return square === squares ? Math.ceil(at) : Math.round(at)
}
