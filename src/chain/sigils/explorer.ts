// Asks the explorer for the many transactions that a long search for Sigils needs. These requests do not wait in the
// wallet's own queue.
import { fromHex, toHex } from '#common/bytes.ts'
import { deadline, pause } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { chunk } from '../explorer/apart.ts'
import { type HistoryRow, historyRows, told, unspentRows } from '../explorer/rows.ts'

const TRIES = 5
const FIRST_WAIT_MS = 700
const WAIT_MAX_MS = 10_000
const TIME_LIMIT_MS = 30_000
const HISTORY_PAGE = 100
const HISTORY_PAGES_MAX = 200
/** Lengths at which explorers cut long lists. A history with exactly this many entries may be longer. */
const SUSPICIOUS_COUNTS = [100, 1500, 4000, 5000, 8000]

async function ask(path: string, body?: object): Promise<Response> {
  const init: RequestInit = body
    ? { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) }
    : {}
  for (let attempt = 1, wait = FIRST_WAIT_MS; ; attempt++, wait *= 2) {
    let asked = 0
    try {
      const answer = await request(`${hosts.explorer}/v1/bsv/main${path}`, { ...init, signal: deadline(TIME_LIMIT_MS) })
      if ((answer.status !== 429 && answer.status < 500) || attempt === TRIES) return answer
      asked = Number(answer.headers.get('retry-after')) * 1000
    } catch (error) {
      if (attempt === TRIES) throw error
    }
    await pause(asked > 0 ? Math.min(asked, WAIT_MAX_MS) : wait)
  }
}

/** The parsed answer; "none" for a 404, null when the explorer could not or would not say. */
async function read(path: string, body?: object): Promise<unknown> {
  try {
    const answer = await ask(path, body)
    if (answer.status === 404) return 'none'
    const said = answer.ok ? await jsonOf(answer) : null
    return told(said) ? null : said
  } catch {
    return null
  }
}

interface History {
  readonly entries: HistoryRow[]
  /** The history may be longer than what was read. */
  readonly possiblyTruncated: boolean
  readonly pages: number
}

/** The confirmed transactions of an address, newest first. */
export async function fullHistory(
  address: string,
  { maxPages = HISTORY_PAGES_MAX, onPage }: { maxPages?: number; onPage?: (count: number) => void } = {},
): Promise<History> {
  const entries = new Map<string, HistoryRow>()
  let pages = 0
  let next = ''
  let whole = false
  while (pages < maxPages && !whole) {
    const token = next && `&token=${encodeURIComponent(next)}`
    const page = await read(`/address/${address}/confirmed/history?limit=${HISTORY_PAGE}${token}`)
    if (page === null) break
    pages++
    const before = entries.size
    for (const row of historyRows(pick(page, 'result'))) if (!entries.has(row.tx_hash)) entries.set(row.tx_hash, row)
    onPage?.(entries.size)
    next = String(pick(page, 'nextPageToken') ?? '')
    whole = next === '' || entries.size === before
  }
  return {
    entries: [...entries.values()],
    possiblyTruncated: !whole || SUSPICIOUS_COUNTS.includes(entries.size),
    pages,
  }
}

export interface DecodedTransaction {
  readonly txid: string
  readonly outputs: readonly { readonly vout: number; readonly satoshis: number; readonly scriptHex: string }[]
}

const COIN = 100_000_000

function decoded(row: unknown): DecodedTransaction | null {
  const txid = pick(row, 'txid')
  const outputs = pick(row, 'vout')
  if (typeof txid !== 'string' || !Array.isArray(outputs)) return null
  return {
    txid,
    outputs: outputs.map((output: unknown, i) => ({
      vout: Number(pick(output, 'n') ?? i),
      satoshis: Math.round(Number(pick(output, 'value')) * COIN),
      scriptHex: String(pick(output, 'scriptPubKey', 'hex') ?? ''),
    })),
  }
}

/** Transactions by id; those that could not be read are missing. */
export async function bulkTransactions(txids: readonly string[]): Promise<Map<string, DecodedTransaction>> {
  const found = new Map<string, DecodedTransaction>()
  for (const part of chunk(txids)) {
    const rows = await read('/txs', { txids: part })
    for (const row of Array.isArray(rows) ? rows : []) {
      const transaction = decoded(row)
      if (transaction) found.set(transaction.txid, transaction)
    }
  }
  return found
}

/** The explorer's hash of a script, which names the script in requests. */
const scriptHash = (scriptHex: string): string => toHex(sha256(fromHex(scriptHex)).reverse())

/**
 * Whether an output is still unspent; null if the explorer cannot say. The script alone doesn't tell, because a Sigil
 * that came back to its owner has the same script as before.
 */
export async function isStillHeld(scriptHex: string, outpoint: string): Promise<boolean | null> {
  const answer = await read(`/script/${scriptHash(scriptHex)}/unspent`)
  if (answer === null) return null
  const rows = unspentRows(Array.isArray(answer) ? answer : pick(answer, 'result'))
  return rows.some((row) => `${row.tx_hash}_${row.tx_pos}` === outpoint && !row.isSpentInMempoolTx)
}
