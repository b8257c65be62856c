// Legs in trousers, shorts, leggings or bare, and what is on the feet.
import type { BufferGeometry } from 'three'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import type { FigureFrame } from '../frame.ts'
import { bend, type Rings, scaled, shell } from '../solids/shells.ts'
import { shade, solid } from '../solids/solids.ts'
import { hasBareShins, hasBareThighs, hasLooseTrousers, SOLE_WHITE } from './clothes.ts'

const TROUSER: Rings = [
  [-1.06, 0.05, 0.05],
  [-1, 0.0585, 0.061],
  [-0.5, 0.069, 0.077],
  [-0.14, 0.079, 0.092],
  [-0.04, 0.077, 0.092],
  [0.05, 0.048, 0.058],
]
const THIGH: Rings = [
  [-1.06, 0.044, 0.045],
  [-1, 0.051, 0.052],
  [-0.5, 0.061, 0.067],
  [-0.14, 0.072, 0.084],
  [0.02, 0.066, 0.076],
  [0.09, 0.05, 0.06],
]
const SHORTS: Rings = [
  [-0.58, 0.081, 0.092],
  [-0.3, 0.08, 0.096],
  [-0.12, 0.08, 0.096],
  [-0.04, 0.077, 0.094],
  [0.05, 0.048, 0.058],
]
const CALF: Rings = [
  [-1.02, 0.033, 0.034, -0.004],
  [-0.66, 0.039, 0.042, -0.006],
  [-0.28, 0.051, 0.056, -0.01],
  [0, 0.05, 0.051],
  [0.06, 0.046, 0.048],
]
const TROUSER_LEG: Rings = [
  [-1, 0.054, 0.058],
  [-0.5, 0.053, 0.057],
  [0, 0.0585, 0.061],
  [0.06, 0.05, 0.052],
]

export function thighParts(look: AvatarLook, { D, thighL }: FigureFrame): BufferGeometry[] {
  const { skin, top, topColor, bottom, bottomColor } = look
  if (hasLooseTrousers(look)) return [shell(bottomColor, scaled(TROUSER, thighL, D), { tones: [1.05, 0.72] })]
  const colour = hasBareThighs(look) ? skin : bottomColor
  const leg = [
    shell(colour, scaled(THIGH, thighL, D), { tones: [1.05, 0.5] }),
    solid('ball', colour, [0, -thighL, 0], [0.047 * D, 0.047 * D, 0.048 * D]),
  ]
  if (top === 'dress' || bottom === 'skirt') {
    // A skirt also covers the upper thighs, so that somebody who sits has cloth over their lap.
    const cloth = top === 'dress' ? topColor : bottomColor
    return [...leg, shell(cloth, scaled(THIGH, thighL, D), { from: -0.3 * thighL, grow: 1.05 })]
  }
  if (bottom !== 'shorts') return leg
  const shorts = scaled(SHORTS, thighL, D)
  const hem = shell(shade(bottomColor, 0.82), shorts, { to: -0.53 * thighL, grow: 1.02, rows: 1 })
  return [...leg, shell(bottomColor, shorts), hem]
}

export function shinParts(look: AvatarLook, frame: FigureFrame): BufferGeometry[] {
  const { D, shinL } = frame
  const { skin, bottom, bottomColor, shoes } = look
  const feet = footParts(look, frame)
  if (!hasLooseTrousers(look)) return [shell(hasBareShins(look) ? skin : bottomColor, scaled(CALF, shinL, D)), ...feet]
  const rings = scaled(TROUSER_LEG, shinL, D)
  if (shoes === 'boots') return [shell(bottomColor, rings, { from: -0.62 * shinL }), ...feet]
  const leg = shell(bottomColor, rings)
  if (bottom !== 'jeans') return [leg, ...feet]
  return [leg, shell(shade(bottomColor, 1.55), rings, { to: -0.89 * shinL, grow: 1.1, rows: 1 }), ...feet]
}

/** How far a foot reaches behind and in front of the ankle, before scaling. Neither end may sink into the floor. */
export const HEEL = -0.082
export const TOE = 0.168

/** The shape of a shoe, from heel to toe: how far in front of the ankle each cut is, half its width, and its height. */
const SHOE: readonly (readonly [along: number, wide: number, high: number])[] = [
  [HEEL, 0.012, 0.02],
  [-0.072, 0.035, 0.062],
  [-0.03, 0.043, 0.085],
  [0.03, 0.045, 0.08],
  [0.085, 0.049, 0.058],
  [0.135, 0.045, 0.044],
  [0.16, 0.028, 0.028],
  [TOE, 0.008, 0.01],
]

/** A rounded shape that lies along the foot, flat underneath and cut off at `highest`. */
const loaf = (colour: string, sole: number, rings: Rings, highest = 1) =>
  bend(shell(colour, rings).rotateX(Math.PI / 2), (point) => {
    point.y = sole + Math.min(highest, Math.max(0, point.y))
  })

function footParts({ skin, shoes, shoeColor }: AvatarLook, { D, k, shinL, footH }: FigureFrame): BufferGeometry[] {
  const sole = -shinL - footH
  const shoe = SHOE.map(([along, wide, high]) => [along * k, wide * D, high * k] as const)
  const rim = shoe.map(([along, wide, high]) => [along * 1.05, wide * 1.1, high + 0.02] as const)
  if (shoes === 'slides') {
    const foot = shoe.map(([along, wide, high]) => [along * 0.93, wide * 0.88, high * 0.86] as const)
    const strap = rim.slice(3, 6).map(([along, wide, high]) => [along, wide, high - 0.012] as const)
    return [loaf(skin, sole + 0.012, foot), loaf(shoeColor, sole, rim, 0.02 * k), loaf(shoeColor, sole, strap)]
  }
  const parts = [loaf(shoeColor, sole, shoe), loaf(SOLE_WHITE, sole, rim, (shoes === 'boots' ? 0.01 : 0.017) * k)]
  if (shoes === 'sneakers') {
    const cap = shoe.slice(5).map(([along, wide, high]) => [along + 0.003, wide * 1.03, high * 0.8] as const)
    return [...parts, loaf(SOLE_WHITE, sole, cap)]
  }
  const shaft: Rings = [
    [-shinL - 0.03 * k, 0.043 * D, 0.05 * D],
    [-0.8 * shinL, 0.05 * D, 0.054 * D],
    [-0.55 * shinL, 0.06 * D, 0.063 * D],
  ]
  const edge = shell(shade(shoeColor, 0.75), shaft, { from: -0.6 * shinL, grow: 1.05, rows: 1 })
  return [...parts, shell(shoeColor, shaft), edge]
}
