// Looks through the wallet's latest activity for payments to the other founder that nobody has written down.
import { unixNow } from '#common/clock.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { SplitRecord, Viewer } from './record.ts'
import { otherOf } from './words.ts'

export interface FoundPayment {
  readonly txid: string
  readonly sats: number
  /** Unix seconds. */
  readonly ts?: number
}

/**
 * 60 days in seconds, the same scale as `unixNow` and the entry's `time`.
 */
const OFFERED_FOR_S = 60 * 86_400
const OFFERED_MOST = 5

export const addressOfOther = ({ seats }: SplitRecord, viewer: Viewer): string | null =>
  (otherOf(viewer) === 2 ? seats.two : seats.one) ?? null

export function foundPayments(
  activity: readonly ActivityEntry[],
  split: SplitRecord,
  viewer: Viewer,
  unwritten: readonly (string | undefined)[],
): FoundPayment[] {
  const to = addressOfOther(split, viewer)
  if (!to) return []
  // Payments noted on this device count as known too, so one that is still on its way into the
  // books isn't offered a second time.
  const known = new Set([...unwritten, ...split.moves.map(({ txid }) => txid)])
  const found: FoundPayment[] = []
  for (const { kind, counterparty, txid, time, delta } of activity) {
    // An entry without a time is never too old. It is offered without `ts`.
    const isOld = time !== null && time < unixNow() - OFFERED_FOR_S
    if (kind !== 'sent' || counterparty !== to || isOld || known.has(txid) || !/^[0-9a-f]{64}$/.test(txid)) continue
    // Guards against the same transaction appearing twice in `activity`.
    known.add(txid)
    // Outgoing money has a negative `delta`: -5000 gives 5000 sats, while a positive one gives 0.
    found.push({ txid, sats: Math.max(0, Math.round(-delta)), ...(time !== null && { ts: time }) })
  }
  return found.slice(0, OFFERED_MOST)
}
