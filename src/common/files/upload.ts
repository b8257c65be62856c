// Gives large uploads time according to their size, and lets the user stop them.
import { later } from '../clock.ts'
import { listen } from '../events.ts'

/** The user can stop an upload that is larger than this. */
export const LONG_UPLOAD_BYTES = 500_000
/** Even a poor connection sends this much, and an upload that is moving must not be cut off. */
const BYTES_A_SECOND = 10_000

/** In bytes, or for a text in characters; 0 if the size is unknown. */
export function sizeOf(body: unknown): number {
  if (typeof body === 'string') return body.length
  if (body instanceof Blob) return body.size
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0
}

/**
 * Returns a signal that ends a request `ms` after the time its body may take to upload. If the body is large, the user
 * can end the request, too ("AbortError").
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

/**
 * Whether the request was stopped and did not fail by itself. Its "AbortError" may be hidden among the causes of the
 * error.
 */
export function wasStopped(error: unknown): boolean {
  for (let at = error; at instanceof Error; at = at.cause) if (at.name === 'AbortError') return true
  return false
}
