// A model: groups of shapes, each with its material.
import type { Place, Vec } from './place.ts'
import type { Shape } from './shapes.ts'

/** What a surface is made of, on the palette's ramps; see `look`. */
export interface Look {
  ramp: string
  gloss: number
  tight: number
  tone: number
  fill: number
  mark: ((x: number, y: number, z: number) => number) | undefined
  glow: number | undefined
}

/**
 * A material: a ramp of the palette; `gloss` (0 to 1) and `tight` of its shine; `tone` shifts all of it; `fill` (0 to
 * 1) lightens its shadows; `mark(x, y, z)` shifts the tone at a place of the shape (grain, scratches); `glow` gives a
 * tone that no shadow touches.
 */
export const look = (
  ramp: string,
  { gloss = 0.1, tight = 12, tone = 0, fill = 0, mark, glow }: Partial<Omit<Look, 'ramp'>> = {},
): Look => ({ ramp, gloss, tight, tone, fill, mark, glow })

type Grain = (x: number, y: number, z: number) => number

/** Shapes that melt together over `melt`; `cuts` are taken out of them, and `grain` roughens the surface. */
export interface Group {
  list: readonly { shape: Shape; look: Look }[]
  melt: number
  cuts: readonly Shape[]
  grain: Grain | undefined
  middle: Vec
  reach: number
}

/** A second, short light: a shot, a fire. */
export interface Flash {
  at: Vec
  power: number
  reach: number
}

export class Model {
  readonly groups: Group[] = []
  flash: Flash | undefined

  /** `looks` is one material, or one for each shape. */
  add(
    looks: Look | readonly Look[],
    shapes: readonly Shape[],
    { melt = 0, cuts = [], grain }: { melt?: number; cuts?: readonly Shape[]; grain?: Grain } = {},
  ) {
    const each = [looks].flat()
    const [first] = each
    if (!first || !shapes.length) return
    const list = shapes.map((shape, i) => ({ shape, look: each[i] ?? first }))
    const mean = (axis: 0 | 1 | 2) => shapes.reduce((sum, { middle }) => sum + middle[axis], 0) / shapes.length
    const middle: Vec = [mean(0), mean(1), mean(2)]
    const away = ({ middle: [x, y, z], reach }: Shape) =>
      Math.hypot(x - middle[0], y - middle[1], z - middle[2]) + reach
    this.groups.push({ list, melt, cuts, grain, middle, reach: Math.max(...shapes.map(away)) + melt })
  }
}

/** The group, material and shape that `distance` last found to be nearest. */
export const hit: { group: Group | null; look: Look | null; shape: Shape | null } = {
  group: null,
  look: null,
  shape: null,
}

/**
 * The distance from a point to the nearest surface; `hit` then says what it belongs to. Groups beyond `rough` are only
 * measured to the sphere around them.
 */
export function distance(groups: readonly Group[], x: number, y: number, z: number, rough = Number.POSITIVE_INFINITY) {
  let best = 1e9
  for (const g of groups) {
    const gx = x - g.middle[0]
    const gy = y - g.middle[1]
    const gz = z - g.middle[2]
    const hull = Math.sqrt(gx * gx + gy * gy + gz * gz) - g.reach
    if (hull > best) continue
    if (hull > rough) {
      best = hull
      continue
    }
    let d = 1e9
    let nearest = 1e9
    let which: Group['list'][number] | null = null
    const { melt } = g
    for (const part of g.list) {
      const { middle, reach, far } = part.shape
      const sx = x - middle[0]
      const sy = y - middle[1]
      const sz = z - middle[2]
      const limit = reach + d + melt
      if (sx * sx + sy * sy + sz * sz > limit * limit) continue
      const e = far(x, y, z)
      if (e < nearest) {
        nearest = e
        which = part
      }
      const k = melt ? Math.max(melt - Math.abs(d - e), 0) / melt : 0
      d = Math.min(d, e) - (k * k * melt) / 4
    }
    for (const cut of g.cuts) d = Math.max(d, -cut.far(x, y, z))
    if (g.grain && d < 1) d += g.grain(x, y, z)
    if (d < best && which) {
      best = d
      hit.group = g
      hit.look = which.look
      hit.shape = which.shape
    }
  }
  return best
}

/** Fills a model. */
export type Build = (model: Model) => void
/** Adds a thing to a model, at a place. */
export type Part = (model: Model, place: Place) => void
