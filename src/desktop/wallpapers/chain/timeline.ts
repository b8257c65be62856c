// The network's recent past, squeezed into two and a half minutes.

export interface SeenRecord {
  /** Unix seconds. */
  seen: number
  recordClass: number
}

export interface ReplayTimeline {
  /** Seconds from the start, and the class of the record seen then; in order. */
  events: readonly (readonly [seconds: number, recordClass: number])[]
  length: number
}

/** How many seconds stay quiet at the end, before the replay begins again. */
const QUIET = 2

export function eventTimeline(rows: readonly SeenRecord[], length = 150): ReplayTimeline {
  const seen = rows.filter((row) => row.seen > 0).sort((a, b) => a.seen - b.seen)
  const start = seen[0]?.seen ?? 0
  const span = Math.max(1, (seen.at(-1)?.seen ?? 0) - start)
  const secondsOf = (row: SeenRecord) => Math.round(((row.seen - start) / span) * (length - QUIET) * 100) / 100
  return { events: seen.map((row) => [secondsOf(row), row.recordClass]), length }
}
