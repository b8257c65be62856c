// What takes long to go up gets time by its size, and ends when the user says so.
import { later } from '../clock.ts'
import { listen } from '../events.ts'

/** More than this takes long enough to be stopped. */
export const LONG_UPLOAD_BYTES = 500_000
/** A poor line carries so much, and what moves is not to be cut off. */
const BYTES_A_SECOND = 10_000

/** 0 for a body that does not say. */
export function sizeOf(body: unknown): number {
  if (typeof body === 'string') return body.length
  if (body instanceof Blob) return body.size
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0
}

/** Ends a request that sends this: after `ms` and the time that it takes to go up. "AbortError": the user stopped it. */
export function uploadSignal(ms: number, body: unknown): AbortSignal {
  const size = sizeOf(body)
  const limit = new AbortController()
  const end = (words: string, name: string) => () => {
    stopHearing()
    limit.abort(new DOMException(words, name))
  }
  const stopHearing =
    size > LONG_UPLOAD_BYTES ? listen('quenrix:stop-sending', end('Stopped on its way up.', 'AbortError')) : () => {}
  later(ms + Math.floor(size / BYTES_A_SECOND) * 1_000, end('The request timed out.', 'TimeoutError'))
  return limit.signal
}

/** Whether the user stopped it: that stands somewhere among the causes. */
export function wasStopped(error: unknown): boolean {
  for (let at = error; at instanceof Error; at = at.cause) if (at.name === 'AbortError') return true
  return false
}
