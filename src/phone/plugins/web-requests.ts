// Web requests that the phone makes itself: no origin rules limit them, and they carry bytes as base64.

export interface NativeRequest {
  url: string
  method: string
  headers: Record<string, string>
  /** Text, or base64 if `dataType` is "file". */
  data?: string
  dataType?: 'file'
  responseType: 'arraybuffer'
  disableRedirects?: boolean
}

export interface NativeAnswer {
  status?: number | string
  headers?: Record<string, string>
  /** Base64, or already parsed if the answer is JSON, or plain text for an error. */
  data?: unknown
  error?: unknown
  /** The address after all redirects. */
  url?: string
}

export type NativeRequests = (request: NativeRequest) => Promise<NativeAnswer>

interface BridgePage {
  Capacitor?: { nativePromise?: (plugin: string, method: string, options: unknown) => Promise<NativeAnswer> }
  androidBridge?: unknown
  /** The browser's own `fetch`, which the bridge keeps here when it puts its own in place. */
  CapacitorWebFetch?: unknown
}

/** The phone's web requests; null where there are none, as in a browser. */
export function nativeRequests(page: object = globalThis): NativeRequests | null {
  const { Capacitor, androidBridge, CapacitorWebFetch }: BridgePage = page
  if (!Capacitor?.nativePromise || !androidBridge || !CapacitorWebFetch) return null
  return (request) =>
    Capacitor.nativePromise?.('CapacitorHttp', 'request', request) ?? Promise.reject(new Error('The bridge is gone.'))
}
