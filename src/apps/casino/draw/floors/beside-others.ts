// People who stand on the same tile are drawn side by side, because otherwise one would hide the other.

export interface Feet {
  readonly x: number
  readonly y: number
}

/** Figures that are fewer than this many pixels apart hide each other. */
const SAME = 8
const ASIDE = 11

/** Returns the x at which to draw the next person, and adds the place to `standing`. */
export function besideOthers(x: number, y: number, standing: Feet[]): number {
  const isHidden = standing.some((one) => Math.abs(one.x - x) < SAME && Math.abs(one.y - y) < SAME)
  if (isHidden) return besideOthers(x + ASIDE, y, standing)
  standing.push({ x, y })
  return x
}
