// What the code that draws a building gets: a pen, and facts about the building and its lot.
import type { Rgb } from '../../map/sprites/colours.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import type { IsoPen, LotPoint } from '../pen/iso-pen.ts'
import type { LotPaper } from './paper.ts'

export interface Lot {
  readonly pen: IsoPen
  /**
   * Paints things such as ponds and cooling towers flat over the building's picture. Null in the streets, where such
   * things are built in 3D.
   */
  readonly paper: LotPaper | null
  readonly w: number
  readonly h: number
  readonly era: Era
  readonly seed: number
}

export interface CivicDrawing {
  /** How many pixels of height the picture needs above the lot. */
  readonly lift: number
  readonly yard: Rgb
  readonly draw?: (lot: Lot) => void
  /** How many trees are scattered over the yard, always in the same places. */
  readonly trees?: number
  /** The places from which smoke rises. */
  readonly smokes?: (lot: Pick<Lot, 'w' | 'h'>) => readonly LotPoint[]
}
export type CivicDrawings = Readonly<Record<string, CivicDrawing>>
