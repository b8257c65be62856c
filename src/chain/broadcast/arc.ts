// Hands transactions to the miners through an ARC broadcaster, usually the first route for the wallet's own payments.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { hexToBytes } from '../tx/hex.ts'
import { handOverSignal } from './patience.ts'

const ONE_MS = 30_000
const BINARY_MS = 120_000
const BATCH_MS = 60_000
/** Transactions whose hex is longer than this are sent as bytes, unless the broadcaster only takes text. */
export const BIG_TX_HEX = 1_048_576

const TAKEN = new Set([
  'SEEN_ON_NETWORK',
  'ACCEPTED_BY_NETWORK',
  'SENT_TO_NETWORK',
  'ANNOUNCED_TO_NETWORK',
  'REQUESTED_BY_NETWORK',
  'MINED',
  // ARC's successor answers with these two for a payment that it already had.
  'SEEN_MULTIPLE_NODES',
  'IMMUTABLE',
])
const TAKEN_IN_BATCH = new Set([...TAKEN, 'STORED'])
const ORPHAN = 'SEEN_IN_ORPHAN_MEMPOOL'
/** The statuses that mean a refusal. After any other status, the payment may still be mined. */
const REFUSED = new Set(['REJECTED', 'INVALID', 'MALFORMED', ORPHAN])

/** What became of one transaction of a batch. */
export type BatchResult = { txid: string; ok: true } | { txid?: string; ok: false; why: string }

const statusOf = (answer: unknown): string => String(pick(answer, 'txStatus') ?? '').toUpperCase()

/**
 * The text of the first field that has one. "OK" is skipped, because a refused transaction can have that title, too.
 */
function wordsOf(answer: unknown, fields: readonly string[]): string {
  const words = fields.map((field) => pick(answer, field)).filter((value) => value && value !== 'OK')
  return words.length > 0 ? String(words[0]) : ''
}

const REASONS = ['extraInfo', 'detail', 'title', 'txStatus']

function hexBytes(hex: string): Bytes {
  try {
    return hexToBytes(hex.length % 2 === 0 ? hex : hex.slice(0, -1))
  } catch (cause) {
    throw new Failure('invalid', 'not a hex transaction', { cause })
  }
}

function postJson(url: string, json: unknown, ms: number): Promise<Response> {
  const body = JSON.stringify(json)
  const headers = { 'Content-Type': 'application/json' }
  return request(url, { method: 'POST', headers, body, signal: handOverSignal(ms, body) })
}

async function postTx(url: string, hex: string, binary: boolean): Promise<Response> {
  if (!binary) return postJson(url, { rawTx: hex }, ONE_MS)
  const body = hexBytes(hex)
  const answer = await request(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/octet-stream' },
    body,
    signal: handOverSignal(BINARY_MS, body),
  })
  return answer.status === 415 ? postTx(url, hex, false) : answer
}

/** Broadcasts one transaction, plain or in the extended format; returns its txid. */
export async function broadcastViaArc(
  hex: string,
  endpoint = `${hosts.arc}/v1/tx`,
  { binary = hex.length > BIG_TX_HEX } = {},
): Promise<string> {
  const response = await postTx(endpoint, hex, binary)
  const answer = parseJson(await response.text().catch(() => ''))
  const txid = pick(answer, 'txid')
  if (response.ok && txid && TAKEN.has(statusOf(answer))) return String(txid)

  const reason =
    statusOf(answer) === ORPHAN
      ? 'Missing inputs: an input is not on the chain (orphan)'
      : wordsOf(answer, REASONS) ||
        (response.status === 413 ? 'the transaction is too large for it' : 'no reason given')
  const status = response.ok ? '' : ` (HTTP ${response.status})`
  // After a server error, or an OK without a clear refusal, the payment may still be on its way.
  const isOpen = response.status >= 500 || (response.ok && !REFUSED.has(statusOf(answer)))
  throw new Failure(isOpen ? 'outcome-unknown' : 'refused', `ARC rejected the transaction${status}: ${reason}`)
}

function whyNot(answer: unknown): string {
  const status = statusOf(answer)
  if (status === ORPHAN) return 'an input is not on the chain yet'
  if (status && !REFUSED.has(status)) return 'no answer from the miners yet'
  return wordsOf(answer, REASONS) || 'no answer'
}

/**
 * Broadcasts many transactions at once. Each gets its own result. Throws if the broadcaster refuses the whole batch, or
 * gives no proper answer.
 */
export async function broadcastManyViaArc(
  hexes: readonly string[],
  endpoint = `${hosts.arc}/v1/txs`,
): Promise<BatchResult[]> {
  if (hexes.length === 0) return []
  const response = await postJson(
    endpoint,
    hexes.map((rawTx) => ({ rawTx })),
    BATCH_MS,
  )
  const answers = parseJson(await response.text().catch(() => ''))
  if (!response.ok || !Array.isArray(answers)) {
    const reason = wordsOf(answers, ['detail', 'title']) || 'no reason given'
    const code = response.status >= 500 ? 'outcome-unknown' : 'refused'
    throw new Failure(code, `ARC did not take the batch (HTTP ${response.status}): ${reason}`)
  }
  return hexes.map((_, i) => {
    const answer: unknown = answers[i]
    const txid = pick(answer, 'txid')
    const named = txid ? { txid: String(txid) } : {}
    if (txid && TAKEN_IN_BATCH.has(statusOf(answer))) return { txid: String(txid), ok: true }
    return { ...named, ok: false, why: whyNot(answer) }
  })
}
