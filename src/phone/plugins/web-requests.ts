// Web requests that the phone makes instead of the page, so that no origin rules limit them.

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
  /** The browser's own `fetch`. The phone app keeps it here when it replaces `fetch`. */
  CapacitorWebFetch?: unknown
}

/** The phone's web requests; null in browsers and on iPhones. */
export function nativeRequests(page: object = globalThis): NativeRequests | null {
  const { Capacitor, androidBridge, CapacitorWebFetch }: BridgePage = page
  if (!Capacitor?.nativePromise || !androidBridge || !CapacitorWebFetch) return null
  return (request) =>
    Capacitor.nativePromise?.('CapacitorHttp', 'request', request) ?? Promise.reject(new Error('The bridge is gone.'))
}
