import { later } from './clock.ts'
import { isLargeUpload, sendLarge } from './files/large-upload.ts'
import { hosts } from './hosts.ts'

export type Request = (url: string, init?: RequestInit) => Promise<Response>

const overTheNetwork: Request = (url, init) => (init && isLargeUpload(init) ? sendLarge(url, init) : fetch(url, init))
let send: Request = overTheNetwork

/** Tests answer requests themselves; the returned function restores whoever answered before. */
export function useRequest(answer: Request): () => void {
  const before = send
  send = answer
  return () => {
    send = before
  }
}

/** How long to wait for an answer to begin. A request that sends something needs time to upload it. */
const SILENT_MS = 20_000
const SENDING_MS = 120_000

/**
 * Gives a time limit to requests that have none, so that a silent service keeps nobody waiting. An answer that has
 * begun may take long.
 */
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
 * Sends a web request, so that tests and the local network can answer in place of the service. Hosts that users name
 * (mail and paymail domains) cannot be in `hosts`, so `hosts.played` tells where the local network stands in for them.
 * Without a time limit of its own, a request is given up when nobody answers for `silentMs`.
 */
export const request = (url: string, init?: RequestInit, silentMs?: number): Promise<Response> => {
  const { host } = new URL(url, 'http://localhost')
  const stage = hosts.played[host]
  return sendWithEnd(stage ? url.replace(/^https?:\/\/[^/]+/i, stage) : url, init, silentMs)
}
