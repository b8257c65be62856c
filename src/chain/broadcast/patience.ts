// Time limits for sending payments to the miners. Within a minute, a small payment has gone out, been refused, or been
// reported as uncertain, even if a service stays silent.
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sizeOf, uploadSignal } from '#common/files/upload.ts'
import type { WhatsOnChain } from '../explorer/client.ts'

/** A request with at most this many characters counts as small. A payment of some thirty coins is about this long. */
const SMALL_REQUEST = 10_000
/**
 * How long a service may take to answer about a small payment. Broadcasters need at most five seconds to say what they
 * know so far.
 */
export const ANSWER_MS = 8_000

/**
 * Returns the signal that ends a request for sending payments if it takes too long. Small requests get `ANSWER_MS`.
 * Large ones, such as files and batches, get `ms`, and more time the larger they are.
 */
export const handOverSignal = (ms: number, body: unknown): AbortSignal =>
  uploadSignal(sizeOf(body) > SMALL_REQUEST ? ms : ANSWER_MS, body)

export type Explorer = Pick<WhatsOnChain, 'broadcast' | 'txKnown'>

/** The explorer with a time limit for small payments. The limit includes the time that a request waits for its turn. */
export function explorerInTime(explorer: Explorer, hex: string): Explorer {
  if (hex.length > SMALL_REQUEST) return explorer
  return {
    broadcast: async (raw) => {
      const txid = await within(ANSWER_MS, explorer.broadcast(raw), null)
      if (txid === null) throw new Failure('outcome-unknown', 'The request timed out.')
      return txid
    },
    txKnown: (txid, lane) => within(ANSWER_MS, explorer.txKnown(txid, lane), null),
  }
}
