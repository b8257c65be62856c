interface Drawing {
  width: number
  height: number
  /** Kept free above and below. */
  margin?: number
  range: readonly [low: number, high: number]
}

/** A line through values at places from 0 to 1; what lies outside the range stays at its edge. */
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

/** Which of some rising times lies nearest to another; of two as near the earlier one. */
export function nearest(times: readonly number[], wanted: number): number {
  let best = 0
  for (const [at, time] of times.entries()) {
    if (Math.abs(time - wanted) < Math.abs((times[best] ?? 0) - wanted)) best = at
  }
  return best
}
