// A cap of hair on the skull. Long hair hangs down from the cap's lower edge.
import type { BufferGeometry, Vector3 } from 'three'
import { clamp, type OnHead, smooth, surface } from './surface.ts'

const { PI, abs, max, min, sign, sin } = Math

/** How far down from the crown the hair reaches, in radians, at the angle `phi` round the head (0 is the front). */
export type Hairline = (phi: number) => number

/**
 * Makes a hairline from how far the hair reaches at the forehead, temple, sideburn, ear and nape: 0 is the crown, 1 the
 * underside of the head.
 */
export function hairline({
  fore = 0.285,
  temple = 0.35,
  burn = 0.55,
  ear = 0.43,
  nape = 0.62,
  tuft = 0.01,
} = {}): Hairline {
  const knots = [
    { at: 0, reach: fore },
    { at: 0.5, reach: fore + 0.015 },
    { at: 0.92, reach: temple },
    { at: 1.22, reach: burn },
    { at: 1.4, reach: burn - 0.02 },
    { at: 1.6, reach: ear },
    { at: 1.95, reach: ear + 0.04 },
    { at: 2.45, reach: nape - 0.03 },
  ]
  return (phi) => {
    const angle = min(PI, abs(phi))
    let before = { at: 0, reach: fore }
    let next = { at: PI, reach: nape }
    for (const knot of knots) {
      if (knot.at >= angle && knot.at > 0) {
        next = knot
        break
      }
      before = knot
    }
    const share = smooth(clamp((angle - before.at) / (next.at - before.at)))
    return PI * (before.reach + (next.reach - before.reach) * share + tuft * sin(23 * phi + 1.3))
  }
}

/** The shoulders that long hair lies on, in the units in which the head is built. */
export interface Shoulders {
  back: number
  front: number
  halfW: number
  shoulderY: number
  k: number
}

interface Fall {
  /** In radians from the front. Only the hair behind this angle hangs down; the rest stays on the skull. */
  from: number
  long: number
  settle?: number
  /** The shoulders, if the hair should lie on the back instead of hanging free. */
  on?: Shoulders
  inward?: number
  wave?: number
  tips?: number
  texture?: number
  rows?: number
}

interface CapOptions {
  columns?: number
  rows?: number
  fall?: Fall
  bump?: (theta: number, phi: number) => number
  shape?: (point: Vector3, down: number, phi: number, theta: number) => Vector3
  /** How often the hair's picture repeats round the head, and from the crown down to the hairline. */
  texture?: readonly [around: number, down: number]
  tone?: number
}

/** How thick the hair is at a place: `down` is 0 at the crown and 1 at the hairline, `phi` the angle round the head. */
export type Thickness = (down: number, phi: number) => number

export function hairCap(
  onHead: OnHead,
  line: Hairline,
  thickness: Thickness,
  colour: string,
  options: CapOptions = {},
): BufferGeometry {
  const { columns = 44, rows = 11, fall, bump, shape, texture = [6, 1], tone } = options
  const falling = fall ? (fall.rows ?? 14) : 0
  const edgeTone = (down: number) => (fall ? 1 : 1 - (0.12 * max(0, down - 0.75)) / 0.25)
  const onSkull = (phi: number, down: number) => {
    const theta = line(phi) * down
    const point = onHead(theta, phi, thickness(down, phi) + (bump?.(theta, phi) ?? 0))
    return shape ? shape(point, down, phi, theta) : point
  }
  const vertex = (row: number, column: number) => {
    const phi = -PI + (2 * PI * column) / columns
    const u = (column / columns) * texture[0]
    if (row <= rows || !fall) {
      const down = row / rows
      return { at: onSkull(phi, down), texture: [u, down * texture[1]] as const, tone: tone ?? edgeTone(down) }
    }
    const down = (row - rows) / falling
    return {
      at: fallen(onSkull(phi, 1), fall, phi, down),
      texture: [u, texture[1] + down * (fall.texture ?? 1.4)] as const,
    }
  }
  return surface(rows + falling, columns, colour, vertex, true)
}

/** Moves a point from the hairline to its place in the hanging hair. `down` is 0 at the hairline and 1 at the tips. */
function fallen(point: Vector3, fall: Fall, phi: number, down: number): Vector3 {
  const { from, long, settle = 1, on, inward = 0, wave = 0, tips = 0.07 } = fall
  const share = smooth(clamp((abs(phi) - from) / 0.42))
  if (!share) return point
  const side = (sign(phi) * (PI - abs(phi))) / (PI - from)
  const drop = long * share * (1 - tips * abs(sin(19 * phi + 1.1))) * down
  point.y -= drop
  const settled = min(1, drop / max(1e-6, settle))
  const flare = 1 + 0.05 * settled + 0.09 * settled * settled
  point.x *= flare
  point.z *= flare
  if (on) {
    const lying = smooth(clamp((on.shoulderY + 0.06 * on.k - point.y) / 0.1))
    const behind = -(on.back + 0.018) - (1 - side * side) * 0.03 + side * side * on.back * 0.45
    point.x += (side * on.halfW - point.x) * lying
    point.z += (behind - point.z) * lying
  }
  const turned = down > 0.7 ? 1 - inward * ((down - 0.7) / 0.3) ** 2 : 1
  const waved = 1 + sin(drop * 38 + 5 * phi) * wave * min(1, 3 * down)
  point.x *= turned * waved
  point.z *= turned * waved
  return point
}
