// The versions of a page as branches.
import type { Version } from '../pages.ts'

interface Placed {
  version: Version
  lane: number
  row: number
  /**
   * The place of the older version that this one was written from; null if there is none, or if the history lacks it.
   */
  from: { lane: number; row: number } | null
}

/**
 * Gives each version a row, oldest first, and each branch a lane. A version continues a lane if it was written from the
 * newest version there. Otherwise, it opens a new lane.
 */
export function placeVersions(history: readonly Version[]): Placed[] {
  const placed = new Map<string, Placed>()
  const lastOf: string[] = []
  for (const [row, version] of history.toSorted((a, b) => a.ts - b.ts).entries()) {
    const from = (version.parent && placed.get(version.parent)) || null
    const follows = from && lastOf[from.lane] === version.parent
    const lane = follows ? from.lane : lastOf.length
    lastOf[lane] = version.txid
    placed.set(version.txid, { version, lane, row, from: from && { lane: from.lane, row: from.row } })
  }
  return [...placed.values()]
}
