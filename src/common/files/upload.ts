// Gives large uploads time according to their size, and lets the user stop them.
import { later } from '../clock.ts'
import { listen } from '../events.ts'

/** Anything larger takes so long that the user can stop it. */
export const LONG_UPLOAD_BYTES = 500_000
/** Even a poor connection manages this much, and an upload that is moving must not be cut off. */
const BYTES_A_SECOND = 10_000

/** In bytes; 0 if the size is unknown. */
export function sizeOf(body: unknown): number {
  if (typeof body === 'string') return body.length
  if (body instanceof Blob) return body.size
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0
}

/** Ends a request with this body `ms` after its time to upload, or when the user stops it ("AbortError"). */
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

/** Whether the user stopped it. That may be hidden among the causes of the error. */
export function wasStopped(error: unknown): boolean {
  for (let at = error; at instanceof Error; at = at.cause) if (at.name === 'AbortError') return true
  return false
}
