// Arms with their sleeves, and hands. `side` is 1 for the left, -1 for the right.
import type { BufferGeometry } from 'three'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import type { FigureFrame } from '../frame.ts'
import { bend, type Rings, scaled, shell } from '../solids/shells.ts'
import { shade, solid } from '../solids/solids.ts'
import { hasLongSleeves } from './clothes.ts'

export function armParts(look: AvatarLook, { D, k, upperL }: FigureFrame, side: 1 | -1): BufferGeometry[] {
  const { skin, top, topColor } = look
  const dome = (r: number): Rings => [
    [0, r, r],
    [0.018 * k, 0.86 * r],
    [0.031 * k, 0.5 * r],
    [0.035 * k, 0.05 * r],
  ]
  // Shoulders slope down outward.
  const sloping = (part: BufferGeometry) =>
    bend(part, (point) => {
      point.y -= Math.max(0, side * point.x) * 0.6 * Math.max(0, 1 + point.y / (0.09 * k))
    })
  const sleeve = (r: number, end: number, low: number) =>
    sloping(shell(topColor, [[end, low, low], [0.5 * end, (r + low) / 2], ...dome(r)], { rows: 12 }))
  if (hasLongSleeves(look))
    return [sleeve(0.054 * D, -upperL, 0.046 * D), solid('ball', topColor, [0, -upperL, 0], 0.0445 * D)]
  const bare: Rings = [
    [-upperL, 0.037 * D],
    [-0.6 * upperL, 0.041 * D],
    [-0.28 * upperL, 0.047 * D],
    ...dome(0.047 * D),
  ]
  const arm = [sloping(shell(skin, bare, { rows: 12 })), solid('ball', skin, [0, -upperL, 0], 0.0355 * D)]
  return top === 'tank' ? arm : [...arm, sleeve(0.055 * D, -0.52 * upperL, 0.058 * D)]
}

const FOREARM: Rings = [
  [-1.02, 0.026, 0.024],
  [-0.7, 0.032],
  [-0.25, 0.04],
  [0, 0.0375],
  [0.03, 0.035],
]
const SLEEVE: Rings = [
  [-1, 0.036],
  [-0.5, 0.041],
  [0, 0.0465],
  [0.03, 0.04],
]

export function forearmParts(look: AvatarLook, { D, k, foreL }: FigureFrame, side: 1 | -1): BufferGeometry[] {
  const { skin, topColor } = look
  const wrist = -foreL - 0.036 * k
  const hand = [
    solid('ball', skin, [0, wrist - 0.004 * k, 0.002], [0.037 * D, 0.052 * k, 0.026 * D]),
    // Fingers hang half closed.
    solid('ball', skin, [0, -foreL - 0.088 * k, 0.012 * k], [0.034 * D, 0.042 * k, 0.021 * D], [0.55, 0, 0]),
    solid('ball', skin, [-side * 0.014 * D, wrist, 0.027 * D], [0.012 * D, 0.032 * k, 0.013 * D], [0.3, 0, side * 0.4]),
  ]
  if (!hasLongSleeves(look)) return [shell(skin, scaled(FOREARM, foreL, D)), ...hand]
  const sleeve = scaled(SLEEVE, foreL, D)
  const cuff = shell(shade(topColor, 0.82), sleeve, { to: -0.88 * foreL, grow: 1.08, rows: 1 })
  return [shell(topColor, sleeve), cuff, ...hand]
}
