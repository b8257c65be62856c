// A tile of the map: a few squares of districts, painted into a picture of their own.
import type { Facts } from '../../data/facts.ts'
import type { Sheet } from './ink.ts'

export interface Tile {
  readonly sheet: Sheet
  /** The tile's first district, and the tile's width and height in squares. */
  readonly x: number
  readonly y: number
  readonly squares: number
  /** How many districts wide a square is. */
  readonly sector: number
  /** The width of a district in pixels of the map, and how many pixels of the screen one pixel of the map has. */
  readonly cell: number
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
