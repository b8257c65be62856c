// Hats, each wide enough for the hair under it.
import type { BufferGeometry, Vector3 } from 'three'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { bend, type Rings, shell } from '../solids/shells.ts'
import { both, shade, solid } from '../solids/solids.ts'
import { BONE_WHITE } from './clothes.ts'
import { HEAD_MIDDLE } from './head.ts'

const { PI, abs, hypot, max } = Math

/** How wide a hat has to be for each hair style, in radii of the head. */
const HAT_FIT: Readonly<Record<AvatarLook['hair'], number>> = {
  none: 1.03,
  buzz: 1.05,
  afro: 1.2,
  curly: 1.19,
  short: 1.17,
  side: 1.18,
  spiky: 1.12,
  mohawk: 1.06,
  bob: 1.15,
  bangs: 1.15,
  long: 1.14,
  wavy: 1.16,
  ponytail: 1.1,
  bun: 1.1,
  pigtails: 1.1,
  braids: 1.1,
}

/** Whether a hat presses the hair flat. A headband or a bow leaves the hair as it is. */
export const coversHair = (hat: AvatarLook['hat']): boolean => hat !== 'none' && hat !== 'headband' && hat !== 'bow'

/**
 * `r`: the inner radius of the hat, which fits over the hair. `head`: the radius of the head. Heights count from the
 * head's joint.
 */
type Hat = (colour: string, r: number, head: number) => BufferGeometry[]

const band = (colour: string, r: number, from: number, to: number) => {
  const rings: Rings = [
    [from, r, 1.02 * r],
    [(from + to) / 2, 1.03 * r, 1.05 * r],
    [to, r, 1.02 * r],
  ]
  return shell(colour, rings, { rows: 6 })
}

/** A thin plate, with enough points between its rim and its middle to be bent. */
function plate(colour: string, wide: number, deep: number, forward: number): BufferGeometry {
  const ring = (y: number, share: number) => [0.012 * y, share * wide, share * deep, forward] as const
  return shell(colour, [ring(-1, 0.3), ring(-0.5, 0.98), ring(0, 1), ring(0.5, 0.98), ring(1, 0.3)], { rows: 10 })
}

interface Brim {
  high: number
  wide: number
  /** How much the brim rises at a place that is `beyond` metres outside the hat's crown. */
  curl(x: number, beyond: number, r: number): number
}
const brimmed =
  ({ high, wide, curl }: Brim): Hat =>
  (colour, r, head) => {
    const low = 1.42 * head
    const top = high * head
    const crown: Rings = [
      [low, 0.95 * r],
      [(low + top) / 2, 0.89 * r],
      [top - 0.14 * head, 0.8 * r],
      [top, 0.64 * r],
      [top + 0.01 * head, 0.08 * r],
    ]
    const brim = bend(plate(shade(colour, 0.9), wide * r, 0.88 * wide * r, 0), (point) => {
      point.y += low + curl(point.x, max(0, hypot(point.x, point.z) - 0.95 * r), r)
    })
    const ribbon = band(shade(colour, 0.55), 0.95 * r, low + 0.03 * head, low + 0.19 * head)
    return [shell(colour, crown, { rows: 12 }), brim, ribbon]
  }

const HATS: Readonly<Record<AvatarLook['hat'], Hat>> = {
  none: () => [],
  headband: (colour, r, head) => [band(colour, 0.94 * r, 1.36 * head, 1.6 * head)],
  cap: (colour, r, head) => {
    const crown: Rings = [
      [1.3 * head, r, 1.03 * r],
      [1.6 * head, 0.98 * r, 1.01 * r],
      [1.95 * head, 0.82 * r, 0.84 * r],
      [2.2 * head, 0.5 * r],
      [2.3 * head, 0.05 * r],
    ]
    const dark = shade(colour, 0.8)
    const peak = bend(plate(dark, 0.8 * r, 0.86 * r, 0.78 * r), (point) => {
      point.y += 1.42 * head - (0.22 * point.x ** 2) / r - 0.12 * max(0, point.z - r)
    })
    const button = solid('bead', dark, [0, 2.31 * head, 0], [0.09 * head, 0.05 * head, 0.09 * head])
    return [shell(colour, crown, { rows: 12 }), peak, button]
  },
  beanie: (colour, r, head) => {
    const crown: Rings = [
      [1.3 * head, 1.03 * r],
      [1.6 * head, 1.02 * r],
      [2.05 * head, 0.84 * r],
      [2.35 * head, 0.48 * r],
      [2.45 * head, 0.05 * r],
    ]
    return [
      shell(colour, crown, { rows: 12 }),
      band(shade(colour, 0.8), 1.08 * r, 1.28 * head, 1.56 * head),
      solid('ball', BONE_WHITE, [0, 2.55 * head, 0], 0.2 * head),
    ]
  },
  cowboy: brimmed({
    high: 2.42,
    wide: 1.75,
    curl: (x, beyond, r) => (0.75 * beyond * abs(x)) / (1.75 * r) - 0.18 * beyond,
  }),
  bucket: brimmed({ high: 2.34, wide: 1.42, curl: (_, beyond) => -0.55 * beyond }),
  bow: (colour, r, head) => {
    const y = HEAD_MIDDLE * head + 1.1 * r
    const loops = both((side) =>
      solid(
        'cone',
        colour,
        [side * 0.27 * head, y, 0.12 * head],
        [0.24 * head, 0.46 * head, 0.13 * head],
        [0, 0, (side * PI) / 2],
      ),
    )
    const knot = solid('ball', shade(colour, 0.75), [0, y, 0.12 * head], [0.11 * head, 0.12 * head, 0.14 * head])
    return [...loops, knot]
  },
  // The Santa hat is always red and white.
  santa: (_, r, head) => {
    const tipFallen = (point: Pick<Vector3, 'x' | 'y'>) => {
      const t = max(0, (point.y - 1.7 * head) / (1.5 * head))
      point.x -= 1.15 * head * t * t
      point.y -= 0.95 * head * t ** 2.4
    }
    const rings: Rings = [
      [1.3 * head, r],
      [1.7 * head, 0.96 * r],
      [2.2 * head, 0.74 * r],
      [2.7 * head, 0.42 * r],
      [3.2 * head, 0.1 * r],
    ]
    const tip = { x: 0, y: 3.25 * head }
    tipFallen(tip)
    return [
      bend(shell('#c8202a', rings, { rows: 12 }), tipFallen),
      band(BONE_WHITE, 1.05 * r, 1.28 * head, 1.58 * head),
      solid('ball', BONE_WHITE, [tip.x, tip.y, 0], 0.21 * head),
    ]
  },
}

/**
 * Changes for a bow on some hair styles. `fit` is how wide the hair under the bow is, in radii of the head. `aside` is
 * how far the bow moves sideways from the top of the head, in radians.
 */
const UNDER_BOW: Partial<Readonly<Record<AvatarLook['hair'], { fit?: number; aside?: number }>>> = {
  afro: { fit: 1.62 },
  curly: { fit: 1.24 },
  spiky: { aside: 0.85 },
  mohawk: { aside: 0.6 },
  bun: { aside: 0.75 },
}

export function hatParts({ hat, hatColor, hair }: AvatarLook, head: number): BufferGeometry[] {
  if (hat !== 'bow') return HATS[hat](hatColor, head * HAT_FIT[hair], head)
  const { fit = HAT_FIT[hair], aside = 0 } = UNDER_BOW[hair] ?? {}
  const middle = HEAD_MIDDLE * head
  return HATS.bow(hatColor, head * fit, head).map((part) =>
    part.translate(0, -middle, 0).rotateZ(-aside).translate(0, middle, 0),
  )
}
