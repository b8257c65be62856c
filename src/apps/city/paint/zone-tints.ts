// The colour of each zone code: on the ground, in the map of zones, and in the preview of a drag.
import type { Rgb } from '../map/sprites/colours.ts'

const ZONE_TINTS: readonly Rgb[] = [
  [0, 0, 0],
  [118, 214, 110],
  [64, 178, 72],
  [34, 128, 48],
  [110, 170, 245],
  [56, 128, 230],
  [30, 82, 182],
  [246, 196, 104],
  [228, 156, 52],
  [182, 112, 24],
  [146, 106, 64],
]

/** An unknown code gets the colour of light residential zones. */
export const zoneTint = (code: number): Rgb => ZONE_TINTS[code] ?? ZONE_TINTS[1] ?? [0, 0, 0]
