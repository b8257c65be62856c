// The transactions that may stand on a page, and how far down the lists they come from have been read.
import { ACTIVITY_ESTIMATE_AFTER_S, UNMINED_HEIGHT } from '../limits.ts'
import type { AddressHistory, RecordHistory, RecordRow } from '../records.ts'
import type { ActivityCursor } from './cursor.ts'

/** One transaction while a page is built. */
export interface ActivityCandidate {
  txid: string
  height: number
  /** The chosen addresses whose history lists it. */
  addrs: string[]
  /** What the reader indexed of it. */
  recs: RecordRow[]
}

const BLOCK_SECONDS = 600

/** The record waited so long for a block that it will hardly get into one. */
export const isOverdue = ({ height, seen }: RecordRow, unixNow: number): boolean =>
  height == null && seen !== undefined && unixNow - seen > ACTIVITY_ESTIMATE_AFTER_S

/** Where a record stands in time: its block, or for one that never got into a block about where it would have been. */
export function heightOfRecord(row: RecordRow, unixNow: number, chainHeight: number | null): number {
  if (row.height != null) return row.height
  if (chainHeight === null || !isOverdue(row, unixNow)) return UNMINED_HEIGHT
  return chainHeight - Math.ceil((unixNow - (row.seen ?? unixNow)) / BLOCK_SECONDS)
}

/** Every transaction once, newest first. */
export function mergeActivityCandidates(
  histories: Iterable<readonly [address: string, AddressHistory]>,
  records: readonly RecordRow[],
  heightOf: (row: RecordRow) => number,
): ActivityCandidate[] {
  const byTxid = new Map<string, ActivityCandidate>()
  for (const [address, { rows }] of histories)
    for (const [txid, height] of rows) {
      const known = byTxid.get(txid)
      if (!known) byTxid.set(txid, { txid, height, addrs: [address], recs: [] })
      else {
        known.addrs.push(address)
        known.height = Math.min(known.height, height)
      }
    }
  for (const row of records) {
    const known = byTxid.get(row.txid)
    if (known) known.recs.push(row)
    else byTxid.set(row.txid, { txid: row.txid, height: heightOf(row), addrs: [], recs: [row] })
  }
  return [...byTxid.values()].sort((a, b) => b.height - a.height || (a.txid < b.txid ? -1 : 1))
}

/** Only above this height has every list been read: what stands there cannot be preceded by anything unread. */
export const frontierOf = (histories: Iterable<AddressHistory>, records: RecordHistory | undefined): number => {
  let frontier = records?.next ? records.oldest : -1
  for (const { done, oldest } of histories) if (!done) frontier = Math.max(frontier, oldest)
  return frontier
}

/** The place in the sorted list from which a page goes on. */
export function placeAfter(candidates: readonly ActivityCandidate[], cursor: ActivityCursor | null): number {
  if (!cursor) return 0
  const next = candidates.findIndex(({ height, txid }) => height < cursor.h || (height === cursor.h && txid > cursor.t))
  return next < 0 ? candidates.length : next
}
