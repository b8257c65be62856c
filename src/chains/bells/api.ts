// The public explorer of Bells, which speaks the electrs API.
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { ask } from '../send/ask.ts'

export interface BellsCoin {
  txid: string
  vout: number
  value: bigint
}

/** Satoshis per virtual byte: the lowest fee rate, also used if the explorer names none. */
const LEAST_FEE_RATE = 10
/** The highest fee rate: a larger estimate is a mistake or a lie, and nobody gets a fee back. */
const MOST_FEE_RATE = 5_000

async function read(path: string): Promise<unknown> {
  const answer = await ask(hosts.bells + path)
  if (!answer) throw new Failure('busy', 'Bells could not be reached. Try again in a minute.')
  if (!answer.ok) throw new Failure('busy', `Bells's explorer answered ${answer.status}. Try again in a minute.`)
  return answer.json
}

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0

const unread = () => new Failure('busy', "Bells's explorer did not say what that address holds. Try again in a minute.")

export async function bellsCoins(address: string): Promise<BellsCoin[]> {
  const rows = await read(`/address/${address}/utxo`)
  if (!Array.isArray(rows)) throw unread()
  return rows.flatMap((row) => {
    const txid = pick(row, 'txid')
    const vout = pick(row, 'vout')
    const value = pick(row, 'value')
    if (typeof txid !== 'string' || !/^[0-9a-f]{64}$/i.test(txid) || !isCount(vout) || !isCount(value) || !value)
      return []
    return [{ txid: txid.toLowerCase(), vout, value: BigInt(value) }]
  })
}

export async function bellsBalance(address: string): Promise<bigint> {
  const answer = await read(`/address/${address}`)
  const sum = (part: string, field: string) => {
    const value = pick(answer, part, field)
    if (!isCount(value)) throw unread()
    return value
  }
  const held = (part: string) => sum(part, 'funded_txo_sum') - sum(part, 'spent_txo_sum')
  return BigInt(Math.max(0, held('chain_stats') + held('mempool_stats')))
}

export async function bellsFeeRate(): Promise<bigint> {
  const estimates = await read('/fee-estimates').catch(() => null)
  const rate = Number(['2', '3', '6'].map((target) => pick(estimates, target)).find((rate) => rate !== undefined))
  return BigInt(rate > LEAST_FEE_RATE ? Math.min(Math.ceil(rate), MOST_FEE_RATE) : LEAST_FEE_RATE)
}

/** The node's words if it already has this transaction. The explorer's pages may not show it yet. */
const HAS_IT = /already[- ](in|known)/i

export async function postBells({ bytes, txid }: { bytes: Uint8Array; txid: string }): Promise<string> {
  const answer = await ask(`${hosts.bells}/tx`, {
    method: 'POST',
    headers: { 'content-type': 'text/plain' },
    body: toHex(bytes),
  })
  // A 502 or 504 comes from a server in front of the node. The node may have taken the payment all the same.
  if (!answer || answer.status >= 500) throw new Failure('outcome-unknown', 'Bells could not be reached.')
  const text = answer.text.trim()
  if (!answer.ok && HAS_IT.test(text)) throw new Failure('outcome-unknown', text.slice(0, 200))
  if (!answer.ok) throw new Failure('refused', text.slice(0, 200) || `Bells's explorer answered ${answer.status}.`)
  if (text.toLowerCase() !== txid) throw new Failure('outcome-unknown', 'Bells did not say that it took the payment.')
  return txid
}

/**
 * Returns the txid if the explorer knows the transaction, and null if it doesn't. Fails if the explorer can't be
 * reached. Don't ask for the transaction's `/status` instead: the explorer answers that for unknown transactions, too.
 */
export async function findBells({ txid }: { txid: string }): Promise<string | null> {
  const answer = await ask(`${hosts.bells}/tx/${txid}`)
  if (!answer || answer.status >= 500 || answer.status === 429)
    throw new Failure('busy', 'Bells could not be reached. Try again in a minute.')
  if (!answer.ok) return null
  if (pick(answer.json, 'txid') === txid) return txid
  throw new Failure('busy', 'Bells did not say whether it has the payment. Try again in a minute.')
}
