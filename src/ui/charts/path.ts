interface Drawing {
  width: number
  height: number
  /** The space to keep free above and below the line. */
  margin?: number
  range: readonly [low: number, high: number]
}

/**
 * The path of a line through `values`. `places` run from 0 (left) to 1 (right); values outside the range are drawn at
 * its edge.
 */
export function pathOf(
  places: readonly number[],
  values: readonly number[],
  { width, height, margin = 0, range: [low, high] }: Drawing,
): string {
  const room = height - 2 * margin
  const points = places.map((place, at) => {
    const part = high > low ? ((values[at] ?? 0) - low) / (high - low) : 0.5
    const y = height - margin - Math.min(1, Math.max(0, part)) * room
    return `${Number((place * width).toFixed(1))} ${Number(y.toFixed(1))}`
  })
  return `M${points.join('L')}`
}

/** Returns the index of the time nearest to `wanted`, or the first of two that are equally near. */
export function nearest(times: readonly number[], wanted: number): number {
  let best = 0
  for (const [at, time] of times.entries()) {
    if (Math.abs(time - wanted) < Math.abs((times[best] ?? 0) - wanted)) best = at
  }
  return best
}
