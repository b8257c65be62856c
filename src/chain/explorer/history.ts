import { codeOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { isTxid } from '../tx/read.ts'
import { ofAddresses } from './balances.ts'
import type { Connection } from './connection.ts'
import { addressRows, type HistoryRow, historyRows, told, withUntold } from './rows.ts'
import type { Lane } from './scheduler.ts'

const LIMIT_MAX = 1000

export interface AddressHistory {
  readonly address: string
  readonly history: HistoryRow[]
  /** Set if the explorer has more rows than it sent. Its limit is for all addresses in a request together. */
  readonly hasMore?: true
  readonly error?: string
}

/** Whether the address was ever used. An empty list counts as used, too, if the explorer has more rows. */
export const wasUsed = ({ history, hasMore }: { history: readonly unknown[]; hasMore?: boolean }): boolean =>
  hasMore === true || history.length > 0

/**
 * The addresses that were ever used. Those that the explorer could not read are included, since they may hold money;
 * throws if it could read none.
 */
export function usedAmong(
  rows: readonly { address: string; history: readonly unknown[]; hasMore?: boolean; error?: string }[],
): Set<string> {
  const [first] = rows
  if (first && rows.every(({ error }) => error)) throw told(first)
  return new Set(rows.filter((row) => row.error || wasUsed(row)).map(({ address }) => address))
}

/**
 * Lists the confirmed rows last. A transaction that a block has just taken can be in both lists, and callers then use
 * the last row.
 */
const KINDS = ['unconfirmed', 'confirmed'] as const

function bothLists(row: { address: string }): AddressHistory {
  const error = KINDS.map((kind) => pick(row, kind, 'error')).find(Boolean) ?? pick(row, 'error')
  return {
    address: row.address,
    history: KINDS.flatMap((kind) => historyRows(pick(row, kind, 'result'))),
    ...(KINDS.some((kind) => pick(row, kind, 'nextPageToken')) && { hasMore: true }),
    ...(error ? { error: String(error) } : {}),
  }
}

async function askHistories(client: Connection, addresses: string[], lane: Lane): Promise<AddressHistory[]> {
  try {
    return addressRows(await client.post('/addresses/history/all', { addresses }, lane)).map(bothLists)
  } catch (error) {
    if (codeOf(error) !== 'not-found') throw error
  }
  // The explorer may only know the older form of this request.
  const rows = addressRows(await client.post('/addresses/history', { addresses }, lane))
  return rows.map((row) => ({ ...row, history: historyRows(pick(row, 'history')) }))
}

/**
 * The newest transactions of each address. For up to 20 addresses together, the explorer lists at most a thousand that
 * are in blocks, and a thousand that wait for one.
 */
export const history = (client: Connection, addresses: readonly string[], lane: Lane): Promise<AddressHistory[]> =>
  ofAddresses(client, addresses, async (part) => {
    const rows = await askHistories(client, part, lane)
    for (const { address, history } of rows)
      client.groups.learn(
        address,
        history.map(({ tx_hash }) => tx_hash),
      )
    return withUntold(part, rows).map((row) => ({ history: [], ...row }))
  })

/** Returns the answer. If it carries an error, throws that instead, so that it does not pass for an empty list. */
function checked(answer: unknown): unknown {
  const error = told(answer)
  if (error) throw error
  return answer
}

/** One page of the address's transactions that are in blocks, newest first. */
export async function addressHistoryPage(
  client: Connection,
  address: string,
  token: string | null,
  limit: number,
  lane: Lane,
): Promise<{ result: HistoryRow[]; nextPageToken: string | null }> {
  const count = Math.min(LIMIT_MAX, Math.max(1, Math.floor(limit)))
  const next = token ? `&token=${encodeURIComponent(token)}` : ''
  const answer = checked(await client.get(`/address/${address}/confirmed/history?limit=${count}${next}`, lane))
  const result = historyRows(pick(answer, 'result'))
  const txids = result.map(({ tx_hash }) => tx_hash)
  client.groups.learn(address, txids)
  const more = pick(answer, 'nextPageToken')
  return { result, nextPageToken: more ? String(more) : null }
}

/** The txids of the address's transactions that are not in a block yet. */
export async function addressUnconfirmed(client: Connection, address: string, lane: Lane): Promise<string[]> {
  const listed = pick(checked(await client.get(`/address/${address}/unconfirmed/history`, lane)), 'result')
  // The explorer lists them as plain txids or as rows.
  const txids = (Array.isArray(listed) ? listed : [])
    .map((entry: unknown) => pick(entry, 'tx_hash') ?? entry)
    .filter(isTxid)
  client.groups.learn(address, txids)
  return txids
}
