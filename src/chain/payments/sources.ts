// Reads the transactions that hold the coins of a payment. The payment cannot be signed without them.
import { Transaction } from '@bsv/sdk'
import { pause, within } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import type { WhatsOnChain } from '../explorer/client.ts'
import { rawTxFromJungleBus } from '../explorer/jungle-bus.ts'

const TRIES = 3
const PAUSE_MS = 1_500
const JUNGLE_MS = 15_000
const AT_ONCE = 4
/** How long to wait for the explorer before JungleBus is asked, too. */
const ALONE_MS = 5_000
const BULK_MS = 10_000
/** The longest wait for one transaction, from all services together. */
const LIMIT_MS = 30_000

/**
 * Thrown when no service has the transaction that a coin comes from. Such a coin cannot pay, even if the explorer lists
 * it.
 */
export class NoSuchSource extends Failure {
  readonly source: string

  constructor(source: string, message: string) {
    super('busy', message)
    this.source = source
  }
}

export type SourceReader = Pick<WhatsOnChain, 'rawTx' | 'rawTxsBulk'>

/** Asks the explorer, and JungleBus as well if the explorer fails or is silent. */
async function fromEither(woc: SourceReader, txid: string, aloneMs: number): Promise<string> {
  const asked = woc.rawTx(txid)
  const early = await within(aloneMs, asked, null).catch(() => null)
  return early ?? Promise.any([asked, fromJungleBus(txid)])
}

async function fromJungleBus(txid: string): Promise<string> {
  const hex = await rawTxFromJungleBus(txid, JUNGLE_MS)
  if (hex) return hex
  throw new Failure('not-found', 'JungleBus does not have it.')
}

/** Reads a raw transaction (hex) in several tries: a coin received a moment ago may not be known everywhere yet. */
export async function sourceTxHex(woc: SourceReader, txid: string, aloneMs = ALONE_MS): Promise<string> {
  let reason = 'no answer'
  let isUnknown = false
  let isLate = false
  const tries = async (): Promise<string | null> => {
    for (let tried = 1; tried <= TRIES && !isLate; tried++) {
      try {
        return await fromEither(woc, txid, aloneMs)
      } catch (error) {
        const errors: unknown[] = error instanceof AggregateError ? error.errors : [error]
        reason = messageOf(errors[0])
        isUnknown = errors.every((one) => codeOf(one) === 'not-found')
      }
      if (tried < TRIES) await pause(PAUSE_MS * tried)
    }
    return null
  }
  const hex = await within(LIMIT_MS, tries(), null)
  isLate = true
  if (hex) return hex
  const words = `could not fetch source tx ${txid.slice(0, 12)}: ${reason}`
  throw isUnknown ? new NoSuchSource(txid, words) : new Failure('busy', words)
}

const isSilent = (asked: Promise<void>): Promise<boolean> =>
  within(
    BULK_MS,
    asked.then(
      () => false,
      () => false,
    ),
    true,
  )

/** Reads all of the transactions; returns them by txid. */
export async function readSources(woc: SourceReader, txids: readonly string[]): Promise<Map<string, Transaction>> {
  // If the explorer is silent when asked for all transactions together, don't wait for it again for each single one.
  const aloneMs = txids.length > 1 && (await isSilent(woc.rawTxsBulk(txids))) ? 0 : ALONE_MS
  const sources = new Map<string, Transaction>()
  const waiting = txids.values()
  const worker = async () => {
    // All workers take from the same iterator.
    for (const txid of waiting) sources.set(txid, Transaction.fromHex(await sourceTxHex(woc, txid, aloneMs)))
  }
  await Promise.all(Array.from({ length: AT_ONCE }, worker))
  return sources
}
