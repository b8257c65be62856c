// Asks the indexer for an address's unspent outputs, and for single outputs. The indexer's lists have the newest
// outputs first.

import { indexerGet, indexerGetPatiently, indexerPost, indexerRows } from './requests.ts'
import { type TxoRow, txoRows } from './rows.ts'
import type { IndexerLane } from './slots.ts'

const PAGE = 1000
const ROWS_MAX = 5000
const INSCRIPTIONS_PAGE = 200
const INSCRIPTION_PAGES_MAX = 25
const OUTPOINTS_AT_ONCE = 50

const pathOf = (address: string, query: Record<string, string | number>) =>
  `/txos/address/${address}/unspent?${new URLSearchParams(Object.entries(query).map(([name, value]) => [name, `${value}`]))}`

export interface UnspentOptions {
  /** Reading a list stops at the first page that reaches this many rows; 0 or less reads the whole list. */
  readonly maxPerAddress?: number
  readonly lane?: IndexerLane
  /** Whether to ask again if the connection is lost after the first page. */
  readonly patient?: boolean
  readonly onPage?: (address: string, rows: number) => void
}

interface TxoList {
  readonly txos: TxoRow[]
  readonly hasMore: boolean
}

/** Reads one of the two lists that the indexer keeps of an address: its tokens, or everything else. */
async function listAt(
  address: string,
  list: 'tokens' | 'others',
  { maxPerAddress = ROWS_MAX, lane = 'rest', patient = false, onPage }: UnspentOptions,
): Promise<TxoList> {
  const txos = new Map<string, TxoRow>()
  for (let read = 0; ; ) {
    const get = patient && read > 0 ? indexerGetPatiently : indexerGet
    const query = { limit: PAGE, offset: read, ...(list === 'tokens' && { bsv20: 'true' }) }
    const page = await indexerRows(pathOf(address, query), get, lane)
    read += page.length
    const before = txos.size
    for (const row of txoRows(page)) txos.set(row.outpoint, row)
    onPage?.(address, read)
    // Stop if a page brings nothing new: the indexer might send the same one for ever.
    const hasMore = page.length === PAGE && txos.size > before
    if (!hasMore || (maxPerAddress > 0 && read >= maxPerAddress)) return { txos: [...txos.values()], hasMore }
  }
}

/** The address's unspent outputs that hold tokens. */
export const tokenTxosAt = (address: string, { onPage: _, ...options }: UnspentOptions = {}): Promise<TxoList> =>
  listAt(address, 'tokens', options)

/** The address's unspent outputs of every kind; `others` is how many of them hold no token. */
export async function txosForAddress(
  address: string,
  options: UnspentOptions = {},
): Promise<TxoList & { others: number }> {
  const [others, tokens] = await Promise.all([listAt(address, 'others', options), tokenTxosAt(address, options)])
  return {
    txos: [...others.txos, ...tokens.txos],
    hasMore: others.hasMore || tokens.hasMore,
    others: others.txos.length,
  }
}

/** One page of the unspent outputs without tokens. `last` is true if the page is not full, so that nothing follows. */
export async function unspentTxosPage(
  address: string,
  offset = 0,
  limit = PAGE,
): Promise<{ rows: TxoRow[]; last: boolean }> {
  const size = Math.min(PAGE, Math.max(1, Math.floor(limit)))
  const page = await indexerRows(pathOf(address, { limit: size, offset: Math.max(0, Math.floor(offset)) }))
  return { rows: txoRows(page), last: page.length < size }
}

/** Whether the address holds exactly `n` outputs, tokens not counted. Always false for 0. */
export const hasUnspentAt = async (address: string, n: number): Promise<boolean> =>
  n > 0 && (await indexerRows(pathOf(address, { limit: 2, offset: n - 1 }))).length === 1

/** The inscriptions at an address, 5,000 at most. */
export async function inscriptionsAt(address: string): Promise<TxoRow[]> {
  const found: TxoRow[] = []
  for (let page = 0; page < INSCRIPTION_PAGES_MAX; page++) {
    const query = { tag: 'insc', limit: INSCRIPTIONS_PAGE, offset: page * INSCRIPTIONS_PAGE }
    const rows = await indexerRows(pathOf(address, query))
    found.push(...txoRows(rows))
    if (rows.length < INSCRIPTIONS_PAGE) break
  }
  return found
}

/** What the indexer says about single outputs, by outpoint; those that it does not know are missing. */
export async function txosByOutpoint(outpoints: readonly string[]): Promise<Map<string, TxoRow>> {
  const parts: string[][] = []
  for (let i = 0; i < outpoints.length; i += OUTPOINTS_AT_ONCE) parts.push(outpoints.slice(i, i + OUTPOINTS_AT_ONCE))
  const answers = await Promise.all(parts.map((part) => indexerPost('/txos/outpoints', part, true)))
  return new Map(answers.flatMap(txoRows).map((row) => [row.outpoint, row]))
}
