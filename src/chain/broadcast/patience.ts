// How long sending to the miners may take. People wait for small payments: within a minute, each is settled or reported
// as open, even if a service stays silent.
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sizeOf, uploadSignal } from '#common/files/upload.ts'
import type { WhatsOnChain } from '../explorer/client.ts'

/**
 * Requests up to this many characters (a payment of some thirty coins) take no time to upload, so a service that
 * doesn't answer soon is down.
 */
const SMALL_REQUEST = 10_000
/**
 * How long a service may take to answer about a small payment. Broadcasters report what they know so far after five
 * seconds.
 */
export const ANSWER_MS = 8_000

/**
 * Ends a request that hands over payments. Small ones get `ANSWER_MS`; large ones, such as files and batches, get `ms`.
 */
export const handOverSignal = (ms: number, body: unknown): AbortSignal =>
  uploadSignal(sizeOf(body) > SMALL_REQUEST ? ms : ANSWER_MS, body)

export type Explorer = Pick<WhatsOnChain, 'broadcast' | 'txKnown'>

/**
 * The explorer with a time limit for small payments. The limit of the client itself is not enough: it only starts when
 * a request's turn has come.
 */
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
