// Where people are drawn who stand on one tile: side by side, since nobody would see who is behind another.

export interface Feet {
  readonly x: number
  readonly y: number
}

/** So near, one figure hides the other. */
const SAME = 8
const ASIDE = 11

/** Answers where the next one stands, and notes it in `standing`. */
export function besideOthers(x: number, y: number, standing: Feet[]): number {
  const isHidden = standing.some((one) => Math.abs(one.x - x) < SAME && Math.abs(one.y - y) < SAME)
  if (isHidden) return besideOthers(x + ASIDE, y, standing)
  standing.push({ x, y })
  return x
}
