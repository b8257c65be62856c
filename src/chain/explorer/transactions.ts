import { codeOf, Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { isTxid, txidOf } from '../tx/read.ts'
import { type Connection, unquoted } from './connection.ts'
import { rawTxFromJungleBus } from './jungle-bus.ts'
import { numberOr0 } from './rows.ts'
import { type Lane, laneOrder } from './scheduler.ts'

const HEX = /^(?:[0-9a-f]{2})+$/i

/** Whether the hex really is the transaction with this id. Payments rely on the outputs in it. */
const isTransaction = (txid: string, hex: string): boolean => txidOf(hex) === txid.toLowerCase()

async function fetchRawTx(client: Connection, txid: string, lane: Lane): Promise<string> {
  let hex: string
  try {
    hex = await client.getText(`/tx/${txid}/hex`, lane)
    if (!HEX.test(hex)) throw new Failure('damaged', `WhatsOnChain returned a non-hex body for transaction ${txid}.`)
    if (!isTransaction(txid, hex))
      throw new Failure('damaged', `WhatsOnChain returned another transaction than ${txid}.`)
  } catch (failure) {
    const other = client.network === 'main' ? await rawTxFromJungleBus(txid).catch(() => null) : null
    if (!other) throw failure
    hex = other
  }
  client.cache.keep(txid, hex)
  return hex
}

/**
 * The raw transaction, hex. Calls share a request that is already running, unless the later call is more urgent.
 */
export async function rawTx(client: Connection, txid: string, lane: Lane): Promise<string> {
  const kept = client.cache.read(txid)
  if (kept !== undefined) return kept
  const running = client.fetching.get(txid)
  if (running && laneOrder(running.lane) <= laneOrder(lane)) return running.hex
  const fetching = { lane, hex: fetchRawTx(client, txid, lane) }
  client.fetching.set(txid, fetching)
  try {
    return await fetching.hex
  } finally {
    if (client.fetching.get(txid) === fetching) client.fetching.delete(txid)
  }
}

/**
 * Returns the explorer's rows about many transactions. If one of the requests fails, the rows that it asked for are
 * missing.
 */
async function rowsAbout(client: Connection, path: string, txids: string[], lane: Lane): Promise<unknown[]> {
  const { parts } = client.groups.parts(txids)
  const answers = await Promise.all(parts.map((part) => client.post(path, { txids: part }, lane).catch(() => null)))
  return answers.flatMap((answer) => (Array.isArray(answer) ? answer : []))
}

/** Reads the transactions into the cache, as far as the explorer returns them; never throws. */
export async function rawTxsBulk(client: Connection, txids: readonly string[], lane: Lane): Promise<void> {
  const wanted = [...new Set(txids)].filter((txid) => !client.cache.has(txid))
  for (const row of await rowsAbout(client, '/txs/hex', wanted, lane)) {
    const txid = pick(row, 'txid')
    const hex = pick(row, 'hex')
    if (isTxid(txid) && typeof hex === 'string' && HEX.test(hex) && isTransaction(txid, hex))
      client.cache.keep(txid, hex)
  }
}

/**
 * Notes in `client.sizes` how many bytes the transactions have. The answer is short even if they have many megabytes,
 * because the explorer cuts long scripts there.
 */
export async function weigh(client: Connection, txids: readonly string[], lane: Lane): Promise<void> {
  const wanted = [...new Set(txids)].filter((txid) => !client.sizes.has(txid))
  for (const row of await rowsAbout(client, '/txs', wanted, lane)) {
    const txid = pick(row, 'txid')
    if (isTxid(txid)) client.sizes.set(txid.toLowerCase(), numberOr0(pick(row, 'size')))
  }
}

/**
 * Block height → time in unix seconds, for the blocks of these transactions. Leaves out blocks whose time the explorer
 * does not return.
 */
export async function blockTimesBulk(
  client: Connection,
  txids: readonly string[],
  lane: Lane,
): Promise<Map<number, number>> {
  const times = new Map<number, number>()
  for (const row of await rowsAbout(client, '/txs', [...new Set(txids)], lane)) {
    const height = numberOr0(pick(row, 'blockheight'))
    const time = numberOr0(pick(row, 'blocktime')) || numberOr0(pick(row, 'time'))
    if (height && time) times.set(height, time)
  }
  return times
}

/** Whether the explorer knows the transaction; throws if it doesn't say. */
export async function hasTransaction(client: Connection, txid: string, lane?: Lane): Promise<boolean> {
  if (!isTxid(txid)) throw new Failure('invalid', 'That is not a txid.')
  const id = txid.toLowerCase()
  try {
    const answer = await client.getText(`/tx/hash/${id}`, lane)
    // Don't take any other answer for a yes: the user would be told that a payment went out.
    if (pick(parseJson(answer), 'txid') === id) return true
  } catch (error) {
    if (codeOf(error) === 'not-found') return false
    throw error
  }
  throw new Failure('busy', 'WhatsOnChain did not say whether it has that transaction.')
}

/** Whether the explorer knows the transaction; null if it doesn't say. */
export const txKnown = (client: Connection, txid: string, lane: Lane): Promise<boolean | null> =>
  hasTransaction(client, txid, lane).catch(() => null)

interface Spend {
  readonly txid: string
  /** The index of the input that spends the output. */
  readonly vin: number
  readonly status: unknown
}

/** What spends an output; null if nothing does, or if the explorer does not know the output. */
export async function spentBy(client: Connection, txid: string, vout: number, lane: Lane): Promise<Spend | null> {
  try {
    const answer = await client.get(`/tx/${txid}/${vout}/spent`, lane)
    const spender = pick(answer, 'txid')
    if (!isTxid(spender)) return null
    return { txid: spender.toLowerCase(), vin: numberOr0(pick(answer, 'vin')), status: pick(answer, 'status') }
  } catch (error) {
    if (codeOf(error) === 'not-found') return null
    // The explorer refuses questions about an output that it does not know.
    if (codeOf(error) === 'refused' && (await txKnown(client, txid, lane)) === false) return null
    throw error
  }
}

/** Hands a transaction to the miners; returns its txid. */
export async function broadcast(client: Connection, hex: string): Promise<string> {
  const answer = unquoted(await client.postText('/tx/raw', { txhex: hex }))
  const txid: unknown = answer
  if (isTxid(txid)) return txid
  // The transaction was not refused, so it may be on its way.
  throw new Failure('outcome-unknown', `WhatsOnChain: ${answer.slice(0, 200) || 'no txid'}`)
}
