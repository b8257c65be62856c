// Where a page of the history ended: "812345:<txid>", or "u:<txid>" for a transaction in no block yet.
import { UNMINED_HEIGHT } from '../limits.ts'

export interface ActivityCursor {
  h: number
  t: string
}

/** Returns null for a text that is not a cursor, which means the first page. */
export function parseActivityCursor(text: string | null | undefined): ActivityCursor | null {
  const [, height = '', txid = ''] = /^(u|\d+):([0-9a-f]{64})$/i.exec(text ?? '') ?? []
  if (!txid) return null
  return { h: /^u$/i.test(height) ? UNMINED_HEIGHT : Number(height), t: txid.toLowerCase() }
}

export const activityCursor = ({ h, t }: ActivityCursor): string => `${h === UNMINED_HEIGHT ? 'u' : h}:${t}`

/** The lowest height in a history (txid → height). */
export const lowestHeight = (rows: ReadonlyMap<string, number>): number => {
  let lowest = UNMINED_HEIGHT
  for (const height of rows.values()) lowest = Math.min(lowest, height)
  return lowest
}
