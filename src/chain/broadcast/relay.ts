// The second route to the miners: our own relay, at both of the reader's addresses.
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerBases } from '#reader/reader.ts'
import type { BatchResult } from './arc.ts'
import { handOverSignal } from './patience.ts'
import { refusalKind } from './refusals.ts'

const TIME_LIMIT_MS = 60_000

const relays = (): string[] => readerBases().map((base) => `${base}/api/relay`)

function resultOf(answer: unknown): BatchResult {
  const txid = pick(answer, 'txid')
  const named = txid ? { txid: String(txid) } : {}
  if (txid && pick(answer, 'ok')) return { txid: String(txid), ok: true }
  return { ...named, ok: false, why: String(pick(answer, 'why') || 'no answer') }
}

async function askRelay(endpoint: string, raws: readonly string[]): Promise<BatchResult[]> {
  const body = JSON.stringify({ raws })
  const response = await request(endpoint, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
    signal: handOverSignal(TIME_LIMIT_MS, body),
  })
  const answer = parseJson(await response.text())
  const results = pick(answer, 'results')
  if (response.ok && Array.isArray(results)) return raws.map((_, i) => resultOf(results[i]))

  const { status } = response
  const error = pick(answer, 'error')
  const final = status >= 400 && status < 500 && status !== 429
  const words = `our relay did not take the batch (HTTP ${status})${error ? `: ${error}` : ''}`
  throw new Failure(final ? 'refused' : status === 429 ? 'busy' : 'outcome-unknown', words)
}

/**
 * Broadcasts many transactions at once. Each gets its own result. Throws if a relay refuses them all, or if no relay
 * gives a proper answer.
 */
export async function broadcastManyViaRelay(
  hexes: readonly string[],
  endpoints: readonly string[] = relays(),
): Promise<BatchResult[]> {
  if (hexes.length === 0) return []
  let failure: unknown = new Failure('busy', 'our relay could not be reached')
  /**
   * The failure of a relay that may have sent the transactions all the same. Even if another relay refuses them, this
   * failure is thrown.
   */
  let lost: unknown = null
  for (const endpoint of endpoints) {
    try {
      return await askRelay(endpoint, hexes)
    } catch (error) {
      failure = error
      if (codeOf(error) === 'refused') break
      if (!isUnpaid(error)) lost ??= error
    }
  }
  throw lost ?? failure
}

/** Broadcasts one transaction; returns its txid. */
export async function broadcastViaRelay(hex: string): Promise<string> {
  const [result] = await broadcastManyViaRelay([hex])
  if (result?.ok) return result.txid
  const why = result?.why ?? 'no answer'
  // The relay may not have heard whether the miners took the transaction.
  const code = refusalKind(why) === 'busy' ? 'outcome-unknown' : 'refused'
  throw new Failure(code, `Our relay could not send it: ${why}`)
}
