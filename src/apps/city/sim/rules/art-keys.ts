// The names under which the pictures of buildings are looked up.
import { LANDMARK_KINDS } from './civic.ts'
import { ZONE_CODES } from './zones.ts'

/** Medium shops of the 1910s on 2 by 2 tiles: "b-C2-e1-2x2-0". */
export const zoneArtKey = (z: number, era: number, size: number, variant: number): string =>
  `b-${ZONE_CODES[z]}-e${era}-${size}x${size}-${variant}`

/** "seat-e3", "l-airport", "c-zoo-e0". */
export function civicArtKey(kind: string, era: number): string {
  if (kind === 'seat') return `seat-e${era}`
  return LANDMARK_KINDS.includes(kind) ? `l-${kind}` : `c-${kind}-e${era}`
}
