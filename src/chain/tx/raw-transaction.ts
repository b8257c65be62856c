import { Failure } from '#common/errors.ts'
import { readerAnswer } from '#reader/answer.ts'
import { txidOf } from './read.ts'

const UNKNOWN = 404

/**
 * The hex of a transaction that the chain has taken, or null when the reader says that there is none. Fails when nobody could
 * say: a reader that is busy or away knows nothing of a payment, so none may be made anew on its word.
 */
export async function rawTransaction(txid: string): Promise<string | null> {
  const cannotSay = (cause?: unknown) =>
    new Failure('outcome-unknown', 'Nobody can say just now whether that payment went out. Try again in a moment.', {
      cause,
      txid,
    })
  try {
    const { ok, status, body } = await readerAnswer(`/api/rawtx/${txid}`, { cache: 'no-store' })
    if (status === UNKNOWN) return null
    if (ok && typeof body.hex === 'string' && txidOf(body.hex) === txid.toLowerCase()) return body.hex
  } catch (cause) {
    throw cannotSay(cause)
  }
  throw cannotSay()
}
