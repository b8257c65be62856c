// The versions of a page as branches.
import type { Version } from '../pages.ts'

interface Placed {
  version: Version
  lane: number
  row: number
  /** The place of the version that it was written from. */
  from: { lane: number; row: number } | null
}

/** Places the versions, oldest first. One written from the last version of a lane continues that lane; any other opens a new one. */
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
