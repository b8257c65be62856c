// How a throw looks: the ball's arc up to the rim, and what it does there.

import { clamp } from '#common/numbers.ts'
import type { HoopsLayout } from '../../../draw/arcade/fields/hoops-field.ts'
import { FLIGHT_MS, type Outcome, type Shot } from './shots.ts'

const AFTER_MS = 460
/** How long a ball can be seen after it was thrown. */
export const SHOT_MS = FLIGHT_MS + AFTER_MS

/** How far below the rim each arc ends, in pixels; above it if negative. */
const ENDS: Readonly<Record<Outcome, number>> = {
  swish: -3,
  'rim-in': -3,
  'rim-out': -3,
  wide: -8,
  bank: -15,
  long: -32,
  short: 14,
}
/** When a ball gets into the net: the part of `AFTER_MS` that has passed by then. */
const IN_NET: Partial<Record<Outcome, number>> = { swish: 0, bank: 0.3, 'rim-in': 0.5 }
/** How far balls that miss the rim fly to the side and down. */
const MISSES: Partial<Record<Outcome, readonly [aside: number, down: number]>> = {
  long: [10, 80],
  wide: [12, 60],
  short: [0, 60],
}

interface FlyingBall {
  readonly x: number
  readonly y: number
  readonly r: number
  readonly inNet?: boolean
}

/** `from` is where the ball was let go, `hoop` where the hoop is now; both are in pixels. */
export function flyingBall(
  { cx, unit, rimY }: HoopsLayout,
  { outcome, u, side }: Shot,
  from: { readonly x: number; readonly y: number },
  hoop: number,
  ms: number,
): FlyingBall {
  const x = cx + clamp(u, -1.05, 1.05) * unit
  const end = rimY + ENDS[outcome]
  const small = outcome === 'short' ? 5.5 : 4.5
  if (ms < FLIGHT_MS) {
    const k = ms / FLIGHT_MS
    const a = (from.y - end) / 0.4
    return { x: from.x + (x - from.x) * k, y: from.y + a * k * k - 1.4 * a * k, r: 8 + (small - 8) * k }
  }
  const v = clamp((ms - FLIGHT_MS) / AFTER_MS, 0, 1)
  const net = IN_NET[outcome]
  if (net === undefined) {
    if (outcome === 'rim-out')
      return { x: x + side * (6 + 30 * v), y: end - 12 * Math.sin(Math.PI * v) + 44 * v * v, r: small }
    const [aside, down] = MISSES[outcome] ?? [0, 60]
    return { x: x + side * aside * v, y: end + down * v * v, r: outcome === 'long' ? small + v : small }
  }
  if (v >= net) {
    const fallen = (v - net) / (1 - net)
    return outcome === 'swish'
      ? { x: x + (hoop - x) * v, y: end + 3 + 30 * v, r: small, inNet: true }
      : { x: hoop, y: rimY + 1 + 30 * fallen, r: small, inNet: true }
  }
  const part = v / net
  const hop = outcome === 'rim-in' ? 9 * Math.sin(Math.PI * part) : 0
  return { x: x + (hoop - x) * part, y: end + (rimY - 2 - end) * part - hop, r: small }
}
