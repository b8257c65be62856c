// Which coins the list shows, and in which order.
import type { MarketCoinRow } from '../reading/records.ts'

export const FILTERS = {
  all: 'All coins',
  launching: 'Launching',
  graduated: 'Graduated',
  pools: 'Pools',
  yours: 'Yours',
} as const
export type Filter = keyof typeof FILTERS

export type SortKey = 'change24h' | 'volume24h' | 'liquidity' | 'marketCap' | 'holders'

export interface Shown {
  filter: Filter
  search: string
  sort: SortKey
  rising: boolean
}

export const FIRST_SHOWN: Shown = { filter: 'all', search: '', sort: 'volume24h', rising: false }

/** Whether one of the user's wallets made or holds a coin. */
type IsOwn = (token: string) => boolean

const KEPT: Readonly<Record<Filter, (row: MarketCoinRow, isOwn: IsOwn) => boolean>> = {
  all: () => true,
  launching: ({ status }) => status === 'launching',
  graduated: ({ status }) => status === 'graduated',
  pools: ({ pool }) => pool,
  yours: ({ token }, isOwn) => isOwn(token),
}

function isFound({ symbol, name, token }: MarketCoinRow, search: string): boolean {
  const wanted = search.trim().toLowerCase()
  const ticker = wanted.replace(/^\$/, '')
  return symbol.toLowerCase().includes(ticker) || name.toLowerCase().includes(wanted) || token.startsWith(wanted)
}

export function shownCoins(rows: readonly MarketCoinRow[], shown: Shown, isOwn: IsOwn): MarketCoinRow[] {
  const { filter, search, sort, rising } = shown
  const rankOf = (row: MarketCoinRow) => row[sort] ?? Number.NEGATIVE_INFINITY
  const inOrder = (a: MarketCoinRow, b: MarketCoinRow): number => {
    const [first, second] = rising ? [rankOf(a), rankOf(b)] : [rankOf(b), rankOf(a)]
    return first === second ? b.volume24h - a.volume24h : first < second ? -1 : 1
  }
  return rows.filter((row) => KEPT[filter](row, isOwn) && isFound(row, search)).sort(inOrder)
}

/** The list's order after a press on a column's name. */
export const sortedBy = (shown: Shown, sort: SortKey): Shown => ({
  ...shown,
  sort,
  rising: shown.sort === sort && !shown.rising,
})

/** The coin that the swap begins with: the one with the most money traded in the last 24 hours. */
export const busiestCoin = (rows: readonly MarketCoinRow[]): MarketCoinRow | undefined =>
  rows.toSorted((a, b) => b.volume24h - a.volume24h || (b.lastTradeAt ?? 0) - (a.lastTradeAt ?? 0))[0]

/** The coins in the moving line above the list: the first 50, or all of them repeated until there are at least ten. */
export const tapeRun = <Row>(rows: readonly Row[]): Row[] =>
  Array.from({ length: Math.max(1, Math.ceil(10 / rows.length)) }, () => rows.slice(0, 50)).flat()

const percentOf = (part: number, whole: number): number => Math.round((100 * part) / Math.max(1, whole))

/** Returns how far a coin has come: the percentage of its ladder that is sold, or a word about its pool. */
export function stageOf({ pool, status, version, curve }: MarketCoinRow): { text: string; tone?: 'good' | 'warn' } {
  if (pool) return { text: 'pool', tone: 'good' }
  if (status === 'graduated') return version === 1 ? { text: 'needs a pool', tone: 'warn' } : { text: 'pool opening' }
  return { text: `${percentOf(curve.sold, curve.steps)}%` }
}
