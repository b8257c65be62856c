import { later } from './clock.ts'
import { isLargeUpload, sendLarge } from './files/large-upload.ts'
import { hosts } from './hosts.ts'

export type Request = (url: string, init?: RequestInit) => Promise<Response>

const overTheNetwork: Request = (url, init) => (init && isLargeUpload(init) ? sendLarge(url, init) : fetch(url, init))
let send: Request = overTheNetwork

/** Tests answer requests themselves; the returned function puts back who answered before. */
export function useRequest(answer: Request): () => void {
  const before = send
  send = answer
  return () => {
    send = before
  }
}

/** So long nobody waits for the first word of an answer; what is sent takes its time to go up. */
const SILENT_MS = 20_000
const SENDING_MS = 120_000

/** Whoever sets no end gets one: a service that is silent leaves nobody waiting. An answer that has begun may take long. */
async function sendWithEnd(
  url: string,
  init: RequestInit = {},
  silentMs = init.body ? SENDING_MS : SILENT_MS,
): Promise<Response> {
  if (init.signal) return send(url, init)
  const limit = new AbortController()
  const heard = later(silentMs, () => limit.abort(new DOMException('The request timed out.', 'TimeoutError')))
  try {
    return await send(url, { ...init, signal: limit.signal })
  } finally {
    heard()
  }
}

/**
 * Every web request of the app. Hosts that users name (mail and paymail domains) cannot stand in `hosts`, so the local
 * network lists where it plays them in `hosts.played`. Where no end is set, it gives up when nobody answers for `silentMs`.
 */
export const request = (url: string, init?: RequestInit, silentMs?: number): Promise<Response> => {
  const { host } = new URL(url, 'http://localhost')
  const stage = hosts.played[host]
  return sendWithEnd(stage ? url.replace(/^https?:\/\/[^/]+/i, stage) : url, init, silentMs)
}
