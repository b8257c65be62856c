// Gives large uploads time according to their size, and lets the user stop them.
import { later } from '../clock.ts'
import { listen } from '../events.ts'

/** The user can stop an upload that is larger than this. */
export const LONG_UPLOAD_BYTES = 500_000
/** The slowest connection for which an upload's time limit is long enough. */
const BYTES_A_SECOND = 10_000

/** Returns the size of a request's body: bytes, or characters for a text; 0 if the size is unknown. */
export function sizeOf(body: unknown): number {
  if (typeof body === 'string') return body.length
  if (body instanceof Blob) return body.size
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0
}

/**
 * Returns the time limit for a request as a signal: `ms`, and more if the body is large. The user can also stop the
 * upload of a large body; the request then fails with an "AbortError".
 */
export function uploadSignal(ms: number, body: unknown): AbortSignal {
  const size = sizeOf(body)
  const limit = new AbortController()
  const end = (words: string, name: string) => () => {
    stopHearing()
    limit.abort(new DOMException(words, name))
  }
  const stopHearing =
    size > LONG_UPLOAD_BYTES ? listen('quenrix:stop-sending', end('The upload was stopped.', 'AbortError')) : () => {}
  later(ms + Math.floor(size / BYTES_A_SECOND) * 1_000, end('The request timed out.', 'TimeoutError'))
  return limit.signal
}

/** Whether a request failed because it was stopped. Looks for an "AbortError" among the causes of the error, too. */
export function wasStopped(error: unknown): boolean {
  for (let at = error; at instanceof Error; at = at.cause) if (at.name === 'AbortError') return true
  return false
}
