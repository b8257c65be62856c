import { pick } from '#common/json.ts'
import { isTxid } from '../tx/read.ts'
import { ofAddresses } from './balances.ts'
import type { Connection } from './connection.ts'
import { addressRows, type HistoryRow, historyRows } from './rows.ts'
import type { Lane } from './scheduler.ts'

const LIMIT_MAX = 1000

export interface AddressHistory {
  readonly address: string
  readonly history: HistoryRow[]
  readonly error?: string
}

export const history = (client: Connection, addresses: readonly string[], lane: Lane): Promise<AddressHistory[]> =>
  ofAddresses(client, addresses, async (part) => {
    const rows = addressRows(await client.post('/addresses/history', { addresses: part }, lane))
    return rows.map((row) => {
      const found = historyRows(pick(row, 'history'))
      const txids = found.map(({ tx_hash }) => tx_hash)
      client.groups.learn(row.address, txids)
      return { ...row, history: found }
    })
  })

/** One page of what is in blocks, newest first. */
export async function addressHistoryPage(
  client: Connection,
  address: string,
  token: string | null,
  limit: number,
  lane: Lane,
): Promise<{ result: HistoryRow[]; nextPageToken: string | null }> {
  const count = Math.min(LIMIT_MAX, Math.max(1, Math.floor(limit)))
  const next = token ? `&token=${encodeURIComponent(token)}` : ''
  const answer = await client.get(`/address/${address}/confirmed/history?limit=${count}${next}`, lane)
  const result = historyRows(pick(answer, 'result'))
  const txids = result.map(({ tx_hash }) => tx_hash)
  client.groups.learn(address, txids)
  const more = pick(answer, 'nextPageToken')
  return { result, nextPageToken: more ? String(more) : null }
}

/** The txids that wait for a block. */
export async function addressUnconfirmed(client: Connection, address: string, lane: Lane): Promise<string[]> {
  const listed = pick(await client.get(`/address/${address}/unconfirmed/history`, lane), 'result')
  // The explorer has named them plainly and as rows.
  const txids = (Array.isArray(listed) ? listed : [])
    .map((entry: unknown) => pick(entry, 'tx_hash') ?? entry)
    .filter(isTxid)
  client.groups.learn(address, txids)
  return txids
}
