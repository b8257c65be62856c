// The lanes through a road tile: cars keep to the right, turn in curves, and turn back around the tile's middle.

/** 0 east, 1 south, 2 west, 3 north. */
export type Way = 0 | 1 | 2 | 3
export const WAYS: readonly Way[] = [0, 1, 2, 3]
export const STEP_X = [1, 0, -1, 0] as const
export const STEP_Y = [0, 1, 0, -1] as const
/** Which bit stands for each way in a mask of the sides on which a road continues. */
export const WAY_BITS = [2, 4, 8, 1] as const

export const back = (way: Way): Way => ((way + 2) & 3) as Way

/** How far cars keep from the middle of the road, in tiles. */
const ASIDE = 0.19

type Point = readonly [u: number, v: number]

/**
 * Where a car is in its tile. It came in heading `d`, will leave heading `n`, and has driven the part `t` of its way
 * through the tile.
 */
export function lanePoint(d: Way, n: Way, t: number): Point {
  const dx = STEP_X[d]
  const dy = STEP_Y[d]
  const ex = STEP_X[n]
  const ey = STEP_Y[n]
  const from: Point = [0.5 - 0.5 * dx - ASIDE * dy, 0.5 - 0.5 * dy + ASIDE * dx]
  const to: Point = [0.5 + 0.5 * ex - ASIDE * ey, 0.5 + 0.5 * ey + ASIDE * ex]
  const s = 1 - t
  if (n === d) return [from[0] * s + to[0] * t, from[1] * s + to[1] * t]
  if (n === back(d)) {
    // To turn back, the car drives past the middle of the tile and returns on the other side of the road.
    const bx = 0.5 + 0.3 * dx
    const by = 0.5 + 0.3 * dy
    const a = s * s * s
    const b = 3 * s * s * t
    const c = 3 * s * t * t
    const e = t * t * t
    return [
      from[0] * a + (bx - ASIDE * dy) * b + (bx + ASIDE * dy) * c + to[0] * e,
      from[1] * a + (by + ASIDE * dx) * b + (by - ASIDE * dx) * c + to[1] * e,
    ]
  }
  const mx = 0.5 - ASIDE * (dy + ey)
  const my = 0.5 + ASIDE * (dx + ex)
  const a = s * s
  const b = 2 * s * t
  const c = t * t
  return [from[0] * a + mx * b + to[0] * c, from[1] * a + my * b + to[1] * c]
}

const PARTS = 24

function lengthOf(d: Way, n: Way): number {
  let length = 0
  let [u, v] = lanePoint(d, n, 0)
  for (let part = 1; part <= PARTS; part++) {
    const [nu, nv] = lanePoint(d, n, part / PARTS)
    length += Math.hypot(nu - u, nv - v)
    ;[u, v] = [nu, nv]
  }
  return length
}

const LENGTHS = WAYS.map((d) => WAYS.map((n) => lengthOf(d, n)))

/** In tiles. */
export const laneLength = (d: Way, n: Way): number => LENGTHS[d]?.[n] ?? 1
