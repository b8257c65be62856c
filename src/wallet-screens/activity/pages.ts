// The pages of the history, and the list that they make together.
import { foldActivity } from '#chain/scripts/activity/fold.ts'
import { keptSwaps } from '#chains/swap/kept-swaps.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import type { SourceBalance } from '#common/types/wallet.ts'
import { mintedPieces } from '#people/paying/minted.ts'

/**
 * What has been read of the history. The entries stay as they were read: only `linesOf` joins a run that goes on across
 * two pages.
 */
export interface History {
  entries: ActivityEntry[]
  more: boolean
  cursor: string | null
  /** How many pages were read. */
  pages: number
}

const folded = new WeakMap<History, ActivityEntry[]>()

/**
 * The lines to show, with runs joined across pages. There may be thousands, so the lines are only worked out once for
 * each history.
 */
export function linesOf(history: History): ActivityEntry[] {
  const lines = folded.get(history) ?? foldActivity(withSwaps(withMints(history.entries)))
  folded.set(history, lines)
  return lines
}

/** Joins a minted piece and its payment into one line: "Minted Harbour Cats #4", with what it cost. */
function withMints(entries: readonly ActivityEntry[]): ActivityEntry[] {
  const byTxid = new Map(entries.map((entry) => [entry.txid, entry]))
  const mints = mintedPieces().filter(({ pay, piece }) => byTxid.has(pay) && byTxid.get(piece)?.what.startsWith('Got '))
  const pieceOf = new Map(mints.map(({ pay, piece }) => [pay, byTxid.get(piece)]))
  const told = new Set(mints.map(({ piece }) => piece))
  return entries.flatMap((entry) => {
    const piece = pieceOf.get(entry.txid)
    // The payee's name is left out: it says less than the piece.
    const { detail: _, ...paid } = entry
    if (piece) return [{ ...paid, what: piece.what.replace('Got', 'Minted'), group: piece.group }]
    return told.has(entry.txid) ? [] : [entry]
  })
}

/** Names the payments of swaps: the partner's address would mean nothing to anybody. */
function withSwaps(entries: readonly ActivityEntry[]): ActivityEntry[] {
  const swaps = keptSwaps()
  const swapOf = new Map(swaps.map((swap) => [swap.from === 'BSV' ? swap.paidTxid : swap.payoutTxid, swap] as const))
  // If the app was closed before it had noted a swap's payment, only the address tells which payment belongs to the
  // swap.
  const unheard = new Map(swaps.filter(({ paidTxid }) => !paidTxid).map((swap) => [swap.payTo, swap] as const))
  return entries.map((entry) => {
    const swap = swapOf.get(entry.txid) ?? (entry.kind === 'sent' ? unheard.get(entry.counterparty ?? '') : undefined)
    return swap ? { ...entry, what: `Swap from ${swap.from} to ${swap.to}`, detail: 'through Zorta' } : entry
  })
}

/** Replaces the first page with a new reading of it. Older pages stay below. */
export function withFirstPage(known: History | null, page: ActivityPage): History {
  const fresh = { entries: page.entries, more: page.more, cursor: page.cursor, pages: 1 }
  if (!known || known.pages < 2 || !page.cursor) return fresh
  const seen = new Set(page.entries.flatMap((entry) => [entry, ...(entry.parts ?? [])]).map(({ txid }) => txid))
  const older = known.entries.flatMap((entry) => olderThan(entry, page.cursor ?? '', seen))
  return { ...known, entries: [...page.entries, ...older] }
}

export const withOlderPage = (known: History, page: ActivityPage): History => ({
  entries: [...known.entries, ...page.entries],
  more: page.more,
  cursor: page.cursor ?? known.cursor,
  pages: known.pages + 1,
})

/**
 * Adds older pages that were asked for below `start`. In the meantime, another reading of the first page may have
 * turned the list into `now`.
 */
export function withOlderPages(start: History, pages: readonly ActivityPage[], now: History): History {
  if (now === start || now.pages > 1) return pages.reduce((known, page) => withOlderPage(known, page), now)
  const known = pages.reduce((history, page) => withOlderPage(history, page), start)
  return withFirstPage(known, { entries: now.entries, more: now.more, cursor: now.cursor })
}

/** Returns what lies below the cursor and is not in `seen`: the entry, some parts of a run, or nothing. */
function olderThan(entry: ActivityEntry, cursor: string, seen: ReadonlySet<string>): ActivityEntry[] {
  const isOlder = (one: ActivityEntry) => !seen.has(one.txid) && isBelow(one, cursor)
  const { parts } = entry
  if (!parts) return isOlder(entry) ? [entry] : []
  const left = parts.filter(isOlder)
  if (left.length === parts.length) return [entry]
  const unlisted = (entry.count ?? parts.length) - parts.length
  if (unlisted === 0) return left
  // A long run lists its newest parts and only counts the older ones, which stay in its count and in its sums.
  const gone = parts.filter((one) => !isOlder(one))
  const less = (of: 'delta' | 'sent' | 'received') => gone.reduce((sum, one) => sum - one[of], entry[of])
  const newest = left[0] ?? { ...entry, height: parts.at(-1)?.height ?? null, time: entry.since ?? entry.time }
  return [
    {
      ...entry,
      txid: newest.txid,
      height: newest.height,
      time: newest.time,
      count: left.length + unlisted,
      parts: left,
      delta: less('delta'),
      sent: less('sent'),
      received: less('received'),
    },
  ]
}

/**
 * Whether an entry comes after the cursor. Lists go from the highest block down, and within a block upwards by txid;
 * what is in no block comes first.
 */
function isBelow({ height, txid }: ActivityEntry, cursor: string): boolean {
  const [, at = '', last = ''] = /^(u|\d+):([0-9a-f]{64})$/i.exec(cursor) ?? []
  if (!last) return false
  const cursorHeight = /^u$/i.test(at) ? Number.POSITIVE_INFINITY : Number(at)
  const own = height ?? Number.POSITIVE_INFINITY
  return own < cursorHeight || (own === cursorHeight && txid > last.toLowerCase())
}

/** Changes whenever a balance does. A list with this as its `refreshKey` is then read again. */
export const balancesKey = (balances: readonly SourceBalance[]): string =>
  balances.map(({ sourceId, confirmed, unconfirmed }) => `${sourceId}:${confirmed}:${unconfirmed}`).join('|')
