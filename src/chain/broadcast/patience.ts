// How long the way to the miners may take. Somebody waits for a small payment: whoever is silent, it is settled, or told as open,
// within a minute.
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sizeOf, uploadSignal } from '#common/files/upload.ts'
import type { WhatsOnChain } from '../explorer/client.ts'

/** The longest request that is up at once, in characters of hex: some thirty coins. Whoever has not answered then is away. */
const SMALL_REQUEST = 10_000
/** Broadcasters tell after five seconds what they know by then. */
export const ANSWER_MS = 8_000

/** Ends a request that hands over payments; `ms` is for files and batches, which take their time. */
export const handOverSignal = (ms: number, body: unknown): AbortSignal =>
  uploadSignal(sizeOf(body) > SMALL_REQUEST ? ms : ANSWER_MS, body)

export type Explorer = Pick<WhatsOnChain, 'broadcast' | 'txKnown'>

/** The explorer as a small payment asks it. Its own limits don't do: there each request waits for its turn first. */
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
