// The transactions that hold the coins of a payment: without them it cannot be signed.
import { Transaction } from '@bsv/sdk'
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import type { WhatsOnChain } from '../explorer/client.ts'
import { rawTxFromJungleBus } from '../explorer/jungle-bus.ts'

const TRIES = 3
const PAUSE_MS = 1_500
const JUNGLE_MS = 15_000
const AT_ONCE = 4

export type SourceReader = Pick<WhatsOnChain, 'rawTx' | 'rawTxsBulk'>

/** The raw transaction, hex, with some patience: a coin received a moment ago may not be everywhere yet. */
export async function sourceTxHex(woc: SourceReader, txid: string): Promise<string> {
  let reason = 'no answer'
  for (let tried = 1; tried <= TRIES; tried++) {
    try {
      return await woc.rawTx(txid)
    } catch (error) {
      reason = messageOf(error)
    }
    const other = await rawTxFromJungleBus(txid, JUNGLE_MS).catch(() => null)
    if (other) return other
    if (tried < TRIES) await pause(PAUSE_MS * tried)
  }
  throw new Failure('busy', `could not fetch source tx ${txid.slice(0, 12)}: ${reason}`)
}

/** All of them by txid. */
export async function readSources(woc: SourceReader, txids: readonly string[]): Promise<Map<string, Transaction>> {
  if (txids.length > 1) await woc.rawTxsBulk(txids).catch(() => {})
  const sources = new Map<string, Transaction>()
  const waiting = txids.values()
  const worker = async () => {
    // All workers take from the same iterator.
    for (const txid of waiting) sources.set(txid, Transaction.fromHex(await sourceTxHex(woc, txid)))
  }
  await Promise.all(Array.from({ length: AT_ONCE }, worker))
  return sources
}
