// The ring that players must stay inside. It closes during a round, according to a schedule.

/**
 * A point in the ring's schedule: the time in milliseconds since the round began, the ring's middle and radius at that
 * time, and the damage per second that players outside the ring take from then on.
 */
export type RingKey = readonly [t: number, cx: number, cz: number, r: number, dps: number]

export interface RingCircle {
  cx: number
  cz: number
  r: number
}

export interface RingNow extends RingCircle {
  dps: number
  /** Whether the ring is moving now. */
  closing: boolean
  /** When this part of the schedule ends, in milliseconds since the round began; infinity for the last part. */
  until: number
  /**
   * The circle that the ring is closing to, or will close to next. Null before the schedule begins and after it ends.
   */
  next: RingCircle | null
}

const circleOf = ([, cx, cz, r]: RingKey): RingCircle => ({ cx, cz, r })

export function ringAt(schedule: readonly RingKey[] | null | undefined, t: number): RingNow | null {
  const [first, second] = schedule ?? []
  if (!schedule || !first) return null
  const still = (key: RingKey, until: number): RingNow => ({
    ...circleOf(key),
    dps: key[4],
    closing: false,
    until,
    next: null,
  })
  if (t <= first[0]) return still(first, second?.[0] ?? Number.POSITIVE_INFINITY)
  const at = schedule.findIndex((key) => t < key[0])
  const from = schedule[at - 1]
  const to = schedule[at]
  if (!from || !to) return still(schedule.at(-1) ?? first, Number.POSITIVE_INFINITY)
  const part = (t - from[0]) / Math.max(1, to[0] - from[0])
  const a = circleOf(from)
  const b = circleOf(to)
  const between = (one: number, other: number) => one + (other - one) * part
  const closing = a.cx !== b.cx || a.cz !== b.cz || a.r !== b.r
  return {
    cx: between(a.cx, b.cx),
    cz: between(a.cz, b.cz),
    r: between(a.r, b.r),
    dps: from[4],
    closing,
    until: to[0],
    next: closing ? b : circleOf(schedule[at + 1] ?? to),
  }
}
