// Sends the ordinals indexer only a few requests at once, the most urgent first.

/**
 * How urgent a request is: "first" for `txosByOutpoint`, "now" for assets that a person waits for, "rest" for anything
 * else.
 */
export type IndexerLane = 'first' | 'now' | 'rest'

/**
 * A request only starts while fewer requests than this are running, whatever their lanes. So urgent ones may still
 * start when the others have to wait.
 */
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
  // If a request has to wait, `startNext` counts it in `underWay`.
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
