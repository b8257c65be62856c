// Finds the drawing of a public building by its kind.
import type { Rgb } from '../../../map/sprites/colours.ts'
import type { CivicDrawing, CivicDrawings, Lot } from '../lot.ts'
import { HONOURS } from './honours.ts'
import { OUTINGS } from './outings.ts'
import { PARKS } from './parks.ts'
import { SERVICES } from './services.ts'
import { STAGES } from './stages.ts'
import { SUPPLY } from './supply.ts'

const CIVIC_DRAWINGS: CivicDrawings = { ...SERVICES, ...PARKS, ...SUPPLY, ...HONOURS, ...STAGES, ...OUTINGS }

export const civicDrawing = (kind: string): CivicDrawing | undefined =>
  Object.hasOwn(CIVIC_DRAWINGS, kind) ? CIVIC_DRAWINGS[kind] : undefined

export const civicYardColour = (kind: string): Rgb | undefined => civicDrawing(kind)?.yard

/** Draws a public building; returns whether there is a drawing for its kind. */
export function drawCivic(kind: string, lot: Lot): boolean {
  const drawing = civicDrawing(kind)
  drawing?.draw?.(lot)
  return drawing !== undefined
}
