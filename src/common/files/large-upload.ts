// Sends requests with a large body, and reports how much has been uploaded, if the platform tells.
import { now } from '../clock.ts'
import { announce } from '../events.ts'
import { longUtf8 } from '../long-texts.ts'
import { LONG_UPLOAD_BYTES, sizeOf } from './upload.ts'

interface UploadStatus {
  /** How much has been uploaded, from 0 to 1; null on the phone, where requests don't report it. */
  share: number | null
  /** When the upload began, in milliseconds. */
  since: number
}

let running: readonly UploadStatus[] = []

/**
 * The state of the newest upload under way; null if there is none. The event "quenrix:uploading" announces each change.
 */
export const uploadNow = (): UploadStatus | null => running.at(-1) ?? null

function change(next: readonly UploadStatus[]): void {
  running = next
  announce('quenrix:uploading')
}

export const isLargeUpload = ({ body }: RequestInit): boolean => sizeOf(body) > LONG_UPLOAD_BYTES

/**
 * Whether `fetch` is the browser's own. On the phone, `boot/whole-fetch.ts` replaces it, because the phone's own one
 * damages the bytes of an upload.
 */
const isPlainPage = (): boolean => typeof XMLHttpRequest !== 'undefined' && !('__quenrixBytes' in fetch)

/** Does the same as fetch, and reports how far the upload is. */
export async function sendLarge(url: string, init: RequestInit): Promise<Response> {
  const canTell = isPlainPage()
  let status: UploadStatus = { share: canTell ? 0 : null, since: now() }
  change([...running, status])
  const tell = (share: number) => {
    const next = { ...status, share }
    change(running.map((one) => (one === status ? next : one)))
    status = next
  }
  try {
    return await (canTell ? sendTelling(url, { ...init, body: await asBlob(init.body) }, tell) : fetch(url, init))
  } finally {
    change(running.filter((one) => one !== status))
  }
}

/** If Chromium is given megabytes to send, it stops the page for a second, unless they are in a Blob. */
async function asBlob(body: RequestInit['body']): Promise<Blob> {
  if (typeof body === 'string') return new Blob([await longUtf8(body)], { type: 'text/plain;charset=UTF-8' })
  return body instanceof Blob ? body : new Blob([body as BufferSource])
}

const EMPTY = [204, 205, 304]

/** Sends the request with XMLHttpRequest, because fetch does not tell how much has been sent. */
function sendTelling(
  url: string,
  { method = 'GET', headers, body, signal }: RequestInit,
  tell: (share: number) => void,
) {
  return new Promise<Response>((resolve, reject) => {
    const request = new XMLHttpRequest()
    const stop = () => {
      request.abort()
      reject(signal?.reason)
    }
    if (signal?.aborted) return reject(signal.reason)
    signal?.addEventListener('abort', stop, { once: true })
    request.open(method, url)
    request.responseType = 'arraybuffer'
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded, total }) => total > 0 && tell(loaded / total)
    request.onerror = () => reject(new TypeError('Failed to fetch'))
    request.onload = () => {
      const { status, statusText, response } = request
      const told = request.getAllResponseHeaders().trim().split(/\r?\n/)
      const pairs = told.filter(Boolean).map((line): [string, string] => {
        const end = line.indexOf(':')
        return [line.slice(0, end), line.slice(end + 1).trim()]
      })
      resolve(new Response(EMPTY.includes(status) ? null : response, { status, statusText, headers: pairs }))
    }
    request.onloadend = () => signal?.removeEventListener('abort', stop)
    request.send(body as XMLHttpRequestBodyInit)
  })
}
