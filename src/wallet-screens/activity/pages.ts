// Puts the pages of the wallet's history together into one list.
import { foldActivity } from '#chain/scripts/activity/fold.ts'
import { keptSwaps } from '#chains/swap/kept-swaps.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { mintedPieces } from '#people/paying/minted.ts'

/**
 * The part of the wallet's history that was read so far. If a group of similar entries spans two pages, it is still in
 * two parts here; `linesOf` joins them.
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
 * Returns the lines to show, with similar entries joined into one line. Remembers the lines of each history, since
 * there may be thousands.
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
    // Leave out `detail`, which names the payee. The piece's name says more.
    const { detail: _, ...paid } = entry
    if (piece) return [{ ...paid, what: piece.what.replace('Got', 'Minted'), group: piece.group }]
    return told.has(entry.txid) ? [] : [entry]
  })
}

/** Describes payments to and from the swap partner as swaps, instead of showing the partner's address. */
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

/** Returns the history with its first page replaced by `page`. Keeps the older pages that were read before. */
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
 * Adds older pages to the history `now`. They were requested when the history was still `start`; the first page may
 * have been read again since then.
 */
export function withOlderPages(start: History, pages: readonly ActivityPage[], now: History): History {
  if (now === start || now.pages > 1) return pages.reduce((known, page) => withOlderPage(known, page), now)
  const known = pages.reduce((history, page) => withOlderPage(history, page), start)
  return withFirstPage(known, { entries: now.entries, more: now.more, cursor: now.cursor })
}

/**
 * Returns the part of an entry that lies below the cursor and is not in `seen`. This can be the whole entry, some parts
 * of a group, or nothing.
 */
function olderThan(entry: ActivityEntry, cursor: string, seen: ReadonlySet<string>): ActivityEntry[] {
  const isOlder = (one: ActivityEntry) => !seen.has(one.txid) && isBelow(one, cursor)
  const { parts } = entry
  if (!parts) return isOlder(entry) ? [entry] : []
  const left = parts.filter(isOlder)
  if (left.length === parts.length) return [entry]
  const unlisted = (entry.count ?? parts.length) - parts.length
  if (unlisted === 0) return left
  // The group lists only its newest parts, and counts the others. Keep those others in the count and in the sums.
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
 * Whether an entry comes after the cursor in the history. Entries without a block come first, then the highest block.
 * Within a block, the txid decides.
 */
function isBelow({ height, txid }: ActivityEntry, cursor: string): boolean {
  const [, at = '', last = ''] = /^(u|\d+):([0-9a-f]{64})$/i.exec(cursor) ?? []
  if (!last) return false
  const cursorHeight = /^u$/i.test(at) ? Number.POSITIVE_INFINITY : Number(at)
  const own = height ?? Number.POSITIVE_INFINITY
  return own < cursorHeight || (own === cursorHeight && txid > last.toLowerCase())
}

/**
 * A text that changes whenever a wallet's balance changes, or a token comes or goes. As the `refreshKey` of an
 * `ActivityList`, it makes the list read the history again. Tokens are counted later than money, and until then the
 * history says that they are not among the user's.
 */
export const holdingsKey = ({ balances, tokens }: Pick<WalletState, 'balances' | 'tokens'>): string =>
  balances
    .map(({ sourceId, confirmed, unconfirmed }) => `${sourceId}:${confirmed}:${unconfirmed}`)
    .concat(tokens.map(({ id }) => id))
    .join('|')
