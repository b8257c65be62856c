// JungleBus, a second public source of main-network transactions besides the explorer.
import { fromBase64, toHex } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import { isTxid, txidOf } from '../tx/read.ts'
import type { Connection } from './connection.ts'
import { numberOr0 } from './rows.ts'

const READ_MS = 30_000
const KNOWN_MS = 20_000
const MANY_MS = 15_000
const PROOF_MS = 3_000
const AT_ONCE = 6

interface BlockPlace {
  readonly height: number
  readonly time: number
}

const ask = (txid: string, ms: number, fetcher: Request = request): Promise<Response> =>
  fetcher(`${hosts.jungleBus}/v1/transaction/get/${txid.toLowerCase()}`, { signal: deadline(ms) })

const silent = ({ status }: Response) => new Failure('busy', `JungleBus answered ${status}.`)

/**
 * The transaction with exactly this id, and where it was mined; null if JungleBus sends no such transaction. Throws if
 * JungleBus answers with an error.
 */
async function read(txid: string, ms: number): Promise<({ hex: string } & BlockPlace) | null> {
  const answer = await ask(txid, ms)
  if (answer.status === 404) return null
  if (!answer.ok) throw silent(answer)
  const found = parseJson(await answer.text())
  const raw = pick(found, 'transaction')
  if (typeof raw !== 'string') return null
  const bytes = fromBase64(raw)
  if (txidOf(bytes) !== txid.toLowerCase()) return null
  return {
    hex: toHex(bytes),
    height: numberOr0(pick(found, 'block_height')),
    time: numberOr0(pick(found, 'block_time')),
  }
}

export async function rawTxFromJungleBus(txid: string, ms = READ_MS): Promise<string | null> {
  return isTxid(txid) ? ((await read(txid, ms))?.hex ?? null) : null
}

/**
 * Whether JungleBus has the transaction. If so, the transaction is on the main network. Throws if JungleBus doesn't
 * say.
 */
export async function jungleBusHas(txid: string, fetcher?: Request): Promise<boolean> {
  if (!isTxid(txid)) throw new Failure('invalid', 'That is not a txid.')
  const answer = await ask(txid, KNOWN_MS, fetcher)
  if (answer.status === 404) return false
  if (answer.ok && pick(parseJson(await answer.text()), 'id') === txid.toLowerCase()) return true
  throw silent(answer)
}

/** The merkle proof of a mined transaction in BUMP form (BRC-74), hex; null if JungleBus has none. */
export async function bumpFromJungleBus(txid: string): Promise<string | null> {
  const answer = await request(`${hosts.jungleBus}/v1/transaction/proof/${txid}/bin`, { signal: deadline(PROOF_MS) })
  if (answer.status === 404) return null
  if (!answer.ok) throw silent(answer)
  return toHex(new Uint8Array(await answer.arrayBuffer())) || null
}

/**
 * Asks JungleBus for transactions that are not in the client's cache yet, and adds them to the cache. Returns the
 * blocks of the mined ones among them.
 */
export async function rawTxsJungle(
  client: Connection,
  txids: readonly string[],
  atOnce = AT_ONCE,
): Promise<Map<string, BlockPlace>> {
  const places = new Map<string, BlockPlace>()
  if (client.network !== 'main') return places
  const wanted = new Set(txids.filter((txid) => isTxid(txid)).map((txid) => txid.toLowerCase()))
  const waiting = [...wanted].filter((txid) => !client.cache.has(txid)).values()
  const worker = async () => {
    // All workers take from the same iterator.
    for (const txid of waiting) {
      // Another source may have brought the transaction in the meantime.
      if (client.cache.has(txid)) continue
      const found = await read(txid, MANY_MS).catch(() => null)
      if (!found) continue
      if (!client.cache.has(txid)) client.cache.keep(txid, found.hex)
      if (found.height > 0 && found.time > 0) places.set(txid, { height: found.height, time: found.time })
    }
  }
  await Promise.all(Array.from({ length: Math.max(1, Math.floor(atOnce)) }, worker))
  return places
}
