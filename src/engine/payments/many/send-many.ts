// Sends many small transactions at once. Two services take turns, and if one fails, the other takes over.

import type { Transaction } from '@bsv/sdk'
import { type BatchResult, broadcastManyViaArc } from '#chain/broadcast/arc.ts'
import { refusalKind } from '#chain/broadcast/refusals.ts'
import { broadcastManyViaRelay } from '#chain/broadcast/relay.ts'
import { extendedHex } from '#chain/broadcast/routes.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const BATCH_SIZE = 100
const BATCHES_AT_ONCE = 2

type Route = (raws: readonly string[]) => Promise<BatchResult[]>

/** Sends raw transactions, and returns what became of each, in the same order. Never throws. */
export async function sendMany(wallet: MasterWallet, raws: readonly string[], offset = 0): Promise<BatchResult[]> {
  const routes: [Route, Route] = [(some) => broadcastManyViaArc(some), (some) => broadcastManyViaRelay(some)]
  if ((wallet.door + offset) % 2 === 1) routes.reverse()
  const [first, second] = routes

  const results: BatchResult[] = raws.map(() => ({ ok: false, why: 'not sent' }))
  const answers = await first(raws).catch(() => null)
  answers?.forEach((answer, index) => {
    results[index] = answer
  })
  const again = results.flatMap((result, index) =>
    !result.ok && (!answers || refusalKind(result.why) === 'busy') ? [index] : [],
  )
  if (again.length === 0) return results
  const others = await second(again.map((index) => raws[index] ?? '')).catch(() => [])
  others.forEach((answer, place) => {
    const index = again[place]
    if (answer.ok && index !== undefined) results[index] = answer
  })
  return results
}

/**
 * Whether a payment is out. `unknown` means that no service gave a clear answer, or that miners may still take the
 * payment once they hear of its coin.
 */
type BatchOutcome = 'out' | 'unknown' | 'refused'

const outcomeOf = (result: BatchResult): BatchOutcome => {
  if (result.ok) return 'out'
  const kind = refusalKind(result.why)
  if (kind === 'known') return 'out'
  return kind === 'busy' || kind === 'missing-inputs' ? 'unknown' : 'refused'
}

/**
 * Sends any number of signed payments in batches; returns what became of each, in the same order. Payments that have
 * not left when the wallet's work ends (`wallet.end`) count as refused.
 */
export async function sendInBatches(wallet: MasterWallet, payments: readonly Transaction[]): Promise<BatchOutcome[]> {
  wallet.door = wallet.door === 0 ? 1 : 0
  const batches = Array.from({ length: Math.ceil(payments.length / BATCH_SIZE) }, (_, index) =>
    payments.slice(index * BATCH_SIZE, (index + 1) * BATCH_SIZE),
  )
  const outcomes = await mapLimited(batches, BATCHES_AT_ONCE, async (batch, index): Promise<BatchOutcome[]> => {
    if (wallet.ended) return batch.map(() => 'refused')
    return (await wallet.sendMany(batch.map(extendedHex), index)).map(outcomeOf)
  })
  return outcomes.flat()
}
