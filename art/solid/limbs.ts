// Arms and legs of people: where the joint lies between two ends, and how cloth creases around them.
import { add, dot, type Place, type Vec } from './place.ts'
import { ball } from './shapes.ts'

/** A pair: the left one, then the right one. */
export type Pair = readonly [Vec, Vec]

/** The joint between a and b, bent towards `way`, and where the limb ends: at b, or as near to it as it reaches. */
export function limb(a: Vec, b: Vec, upper: number, lower: number, way: Vec): [joint: Vec, end: Vec] {
  const line = add(b, a, -1)
  const long = Math.hypot(...line)
  const far = Math.min(long, upper + lower - 0.2)
  const u: Vec = [line[0] / long, line[1] / long, line[2] / long]
  const along = (upper * upper - lower * lower + far * far) / (2 * far)
  const out = add(way, u, -dot(way, u))
  const bend = Math.sqrt(Math.max(0, upper * upper - along * along)) / (Math.hypot(...out) || 1)
  return [add(add(a, u, along), out, bend), add(a, u, far)]
}

/** Creases that wind around a limb or the trunk. They begin at `start` along it. */
export function creases(place: Place, every: number, { depth = 0.9, start = Number.NEGATIVE_INFINITY } = {}) {
  const inside = ball(place, [0, 0, 0], 1).local
  return (x: number, y: number, z: number) => {
    const [u, v, w] = inside(x, y, z)
    if (v < start) return 0
    const a = Math.atan2(u, w)
    const groove = (n: number, lean: number, at: number) =>
      Math.max(0, 1 - 2 * Math.abs(Math.sin(n * v + lean * a + at))) * (0.5 + 0.5 * Math.sin(2 * a + at * 3))
    return depth * (groove(every, 0.6, 0.4) + groove(every * 0.7, -0.7, 2))
  }
}
