// Chooses where the city's ads hang, and which ads suit a place. There are screens on the roofs around the square, and
// banners behind planes.
import type { OasisAd } from '../../data/ads.ts'
import type { OasisLayout } from '../../layout/layout.ts'
import { type CivicKey, LOT_PITCH } from '../../layout/places.ts'

export interface BillboardSpot {
  /** The middle of the screen, and the direction that it faces. */
  x: number
  y: number
  z: number
  nx: number
  nz: number
  w: number
  h: number
  /** The height of the roof that the screen's legs stand on. */
  foot: number
}

const oneDecimal = (value: number): number => Math.round(value * 10) / 10

/**
 * The height of the roof under a civic building's screen. The buildings have higher parts, so this is less than their
 * full height.
 */
const CIVIC_FRONT: Readonly<Record<CivicKey, number>> = { hall: 8.1, library: 9.2, market: 9.1, net: 7.4 }

/** Houses higher than this end in a tower that is set back from the street. Their screen stands on the tower. */
const TOWER_FROM = 24
const SETBACK = 0.18

export const billboardSpots = ({ buildings }: OasisLayout): BillboardSpot[] =>
  buildings
    .filter(({ ring, lot }) => ring === 1 && !lot)
    .map(({ civic, door: { x, z, nx, nz }, w: wide, d, h: high }) => {
      const [face, deep] = nx ? [d, wide] : [wide, d]
      const isTower = high > TOWER_FROM
      const back = isTower ? SETBACK * deep : 0
      const w = oneDecimal(Math.min(14, Math.max(7, 0.92 * face * (isTower ? 1 - 2 * SETBACK : 1))))
      const h = oneDecimal(0.6 * w)
      const foot = civic ? CIVIC_FRONT[civic] : high - 0.1
      return { x: x - nx * back, y: high + 1.6 + h / 2, z: z - nz * back, nx, nz, w, h, foot }
    })

/** Where a plane is on its way around the city. Every second plane flies the other way. */
export function orbitPoint(plane: number, { edge }: OasisLayout, seconds: number): [x: number, y: number, z: number] {
  const radius = Math.max(0.8 * edge, 2.4 * LOT_PITCH) + 30 * plane
  const angle = ((plane % 2 ? -1 : 1) * seconds * (15 + 3 * plane)) / radius + 2.4 * plane
  const y = 84 + 13 * plane + 1.5 * Math.sin(0.21 * seconds + plane)
  return [radius * Math.cos(angle), y, radius * Math.sin(angle)]
}

export type DisplayKind = 'screen' | 'banner'

/** The ads that suit this kind of display; all ads if none of them does. */
export function adsFor(kind: DisplayKind, ads: readonly OasisAd[]): readonly OasisAd[] {
  const suit = ads.filter(({ shape }) => !shape || (kind === 'banner') === (shape === 'banner'))
  return suit.length ? suit : ads
}
