// Collects the transactions that may appear on a page of the history, and tells how far back their lists have been
// read.
import { ACTIVITY_ESTIMATE_AFTER_S, UNMINED_HEIGHT } from '../limits.ts'
import type { AddressHistory, RecordHistory, RecordRow } from '../records.ts'
import type { ActivityCursor } from './cursor.ts'

/** A transaction that may get a line on the page being built. */
export interface ActivityCandidate {
  txid: string
  height: number
  /** The wallet's addresses that have this transaction in their history. */
  addrs: string[]
  /** The posts, likes and other records that the reader found in this transaction. */
  recs: RecordRow[]
}

const BLOCK_SECONDS = 600

/** Whether a record has waited so long for a block that it will hardly get into one. */
export const isOverdue = ({ height, seen }: RecordRow, unixNow: number): boolean =>
  height == null && seen !== undefined && unixNow - seen > ACTIVITY_ESTIMATE_AFTER_S

/**
 * The height of a record's block; `UNMINED_HEIGHT` if it has none yet. If the record has waited too long for a block
 * and the chain's height is known, estimates where that block would have been.
 */
export function heightOfRecord(row: RecordRow, unixNow: number, chainHeight: number | null): number {
  if (row.height != null) return row.height
  if (chainHeight === null || !isOverdue(row, unixNow)) return UNMINED_HEIGHT
  return chainHeight - Math.ceil((unixNow - (row.seen ?? unixNow)) / BLOCK_SECONDS)
}

/** Each transaction once, newest first. */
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

/**
 * Returns the block height down to which all histories have been read. Transactions that are still missing can only be
 * at this height or lower. -1 if everything was read.
 */
export const frontierOf = (histories: Iterable<AddressHistory>, records: RecordHistory | undefined): number => {
  let frontier = records?.next ? records.oldest : -1
  for (const { done, oldest } of histories) if (!done) frontier = Math.max(frontier, oldest)
  return frontier
}

/** The index in the sorted list at which the next page begins. */
export function placeAfter(candidates: readonly ActivityCandidate[], cursor: ActivityCursor | null): number {
  if (!cursor) return 0
  const next = candidates.findIndex(({ height, txid }) => height < cursor.h || (height === cursor.h && txid > cursor.t))
  return next < 0 ? candidates.length : next
}
