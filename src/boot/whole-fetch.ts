// The phone bridge's `fetch` treats every body as text, which breaks bytes. The `fetch` in this file uses the phone's
// own web requests instead when the app sends bytes to another server, or asks it for bytes back. GET requests, and
// bytes whose type says that they are text, still go through the bridge.
import { type Bytes, fromBase64, toBase64 } from '#common/bytes.ts'
import { unlessAborted } from '#common/clock.ts'
import {
  type NativeAnswer,
  type NativeRequest,
  type NativeRequests,
  nativeRequests,
} from '#phone/plugins/web-requests.ts'

type MarkedFetch = typeof fetch & { __quenrixBytes?: true }
type Page = Pick<Window, 'fetch' | 'location' | 'navigator'>

const SENDS = new Set(['POST', 'PUT', 'PATCH', 'DELETE'])
const TEXT =
  /^\s*(application\/(json|[^;\s]+\+json|x-www-form-urlencoded|javascript|xml|[^;\s]+\+xml)|text\/|multipart\/)/i
const FIRST_ANDROID_WITH_UPLOADS = 8
const EMPTY = [204, 205, 304]

interface Call {
  url: URL
  method: string
  headers: Headers
  options: RequestInit
}

/**
 * Replaces the page's `fetch` with the one that keeps bytes whole, if the phone's web requests exist. A second call
 * changes nothing.
 */
export function installWholeFetch(page: Page): void {
  const send = nativeRequests(page)
  const bridgeFetch: MarkedFetch | undefined = page.fetch
  if (!send || typeof bridgeFetch !== 'function' || bridgeFetch.__quenrixBytes) return
  const android = /Android (\d+)/.exec(page.navigator.userAgent)?.[1]
  const canUpload = android === undefined || Number(android) >= FIRST_ANDROID_WITH_UPLOADS

  const whole: MarkedFetch = async (...given) => {
    const [resource, options = {}] = given
    const call = callOf(resource, options, page.location)
    if (!call) return bridgeFetch.apply(page, given)
    const { headers } = call
    const bytes = await bytesOf(options.body)
    if (bytes && !TEXT.test(headers.get('content-type') ?? '') && canUpload) return nativeFetch(send, call, bytes)
    const isText = options.body === undefined || options.body === null || typeof options.body === 'string'
    if (wantsBytes(headers) && isText) return nativeFetch(send, call)
    return bridgeFetch.apply(page, given)
  }
  whole.__quenrixBytes = true
  page.fetch = whole
}

/** The parts of a call that may need the phone's requests; null if the call can go to the bridge's fetch. */
function callOf(resource: RequestInfo | URL, options: RequestInit, page: Location): Call | null {
  if (typeof resource !== 'string' && !(resource instanceof URL)) return null
  try {
    const url = new URL(resource, page.href)
    const method = (options.method ?? 'GET').toUpperCase()
    const isWeb = url.protocol === 'https:' || url.protocol === 'http:'
    if (!SENDS.has(method) || url.origin === page.origin || !isWeb) return null
    return { url, method, headers: new Headers(options.headers), options }
  } catch {
    // The call is not valid: the bridge's fetch will say what is wrong with it.
    return null
  }
}

const wantsBytes = (headers: Headers): boolean =>
  headers.get('x-aggregation')?.trim().toLowerCase() === 'yes' || /octet-stream/i.test(headers.get('accept') ?? '')

async function bytesOf(body: BodyInit | null | undefined): Promise<Uint8Array | null> {
  if (body instanceof Uint8Array) return body
  if (body instanceof ArrayBuffer) return new Uint8Array(body)
  if (ArrayBuffer.isView(body)) return new Uint8Array(body.buffer, body.byteOffset, body.byteLength)
  if (body instanceof Blob) return new Uint8Array(await body.arrayBuffer())
  return null
}

async function nativeFetch(send: NativeRequests, call: Call, bytes?: Uint8Array): Promise<Response> {
  const { redirect, signal } = call.options
  const answer = await unlessAborted(() => send(nativeRequest(call, bytes)), signal)
  const status = Number(answer.status) || 0
  if (redirect === 'error' && status >= 300 && status < 400)
    throw new TypeError('Failed to fetch: the host answered with a redirect')
  if (status < 200 || status > 599) throw new TypeError('Failed to fetch')
  const headers = new Headers(answer.headers)
  const response = new Response(EMPTY.includes(status) ? null : bodyOf(answer, headers), { status, headers })
  Object.defineProperty(response, 'url', { value: answer.url || call.url.href })
  return response
}

function nativeRequest({ url, method, headers, options }: Call, bytes?: Uint8Array): NativeRequest {
  const type = headers.get('content-type')
  const others = Object.fromEntries([...headers].filter(([name]) => name !== 'content-type'))
  const typed = (otherwise?: string) => {
    const named = type || otherwise
    return named ? { ...others, 'Content-Type': named } : others
  }
  const request = { url: url.href, method, responseType: 'arraybuffer' } as const
  const follow = options.redirect === 'error' || options.redirect === 'manual' ? { disableRedirects: true } : {}
  if (bytes)
    return {
      ...request,
      ...follow,
      headers: typed('application/octet-stream'),
      data: toBase64(bytes),
      dataType: 'file',
    }
  if (typeof options.body === 'string')
    return { ...request, ...follow, headers: typed('text/plain;charset=UTF-8'), data: options.body }
  return { ...request, ...follow, headers: typed() }
}

function bodyOf({ data, error }: NativeAnswer, headers: Headers): string | Bytes {
  if (headers.get('content-type')?.toLowerCase().includes('application/json'))
    return data === undefined || data === '' ? '' : JSON.stringify(data)
  if (error) return typeof data === 'string' ? data : JSON.stringify(data ?? '')
  return fromBase64(String(data ?? '').replace(/\s/g, ''))
}
