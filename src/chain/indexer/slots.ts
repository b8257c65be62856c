// Sends the ordinals indexer only a few requests at once, the most urgent first.

/**
 * How urgent a request is: it asks about single outputs ("first"), reads assets that a person waits for ("now"), or is
 * anything else ("rest").
 */
export type IndexerLane = 'first' | 'now' | 'rest'

/** A request starts only while fewer than this are under way, whatever their lane. */
const PLACES: Record<IndexerLane, number> = { first: 8, now: 7, rest: 6 }
const LANES: readonly IndexerLane[] = ['first', 'now', 'rest']

const waiting: Record<IndexerLane, (() => void)[]> = { first: [], now: [], rest: [] }
let underWay = 0

function startNext(): void {
  for (;;) {
    const lane = LANES.find((one) => waiting[one].length > 0 && underWay < PLACES[one])
    if (!lane) return
    underWay++
    waiting[lane].shift()?.()
  }
}

/** Runs the work when a place is free. */
export async function inSlot<T>(lane: IndexerLane, work: () => Promise<T>): Promise<T> {
  // A request that had to wait was already counted by `startNext`.
  if (underWay >= PLACES[lane] || waiting[lane].length > 0)
    await new Promise<void>((start) => waiting[lane].push(start))
  else underWay++
  try {
    return await work()
  } finally {
    underWay--
    startNext()
  }
}
