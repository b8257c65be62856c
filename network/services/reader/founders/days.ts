// The books count days in the time zone of whoever asks.
import { now } from '#common/clock.ts'

export const DAY_MS = 86_400_000
const DAYS = 180

const writers = new Map<string, Intl.DateTimeFormat>()

/** "2026-12-24", in that time zone. */
export function dayOf(ms: number, tz = 'UTC'): string {
  const writer = writers.get(tz) ?? new Intl.DateTimeFormat('sv-SE', { timeZone: tz })
  writers.set(tz, writer)
  return writer.format(ms)
}

/** The last days up to today, the oldest first. */
export const lastDays = (tz: string | undefined, count = DAYS): string[] =>
  Array.from({ length: count }, (_, i) => dayOf(now() - (count - 1 - i) * DAY_MS, tz))

/** The total amount for each of the days. */
export function perDay(days: readonly string[], entries: Iterable<readonly [day: string, amount: number]>): number[] {
  const at = new Map(days.map((day, i) => [day, i]))
  const column = days.map(() => 0)
  for (const [day, amount] of entries) {
    const place = at.get(day)
    if (place !== undefined) column[place] = (column[place] ?? 0) + amount
  }
  return column
}

export function grouped<T>(entries: Iterable<T>, keyOf: (entry: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const entry of entries) {
    const key = keyOf(entry)
    groups.set(key, [...(groups.get(key) ?? []), entry])
  }
  return groups
}
