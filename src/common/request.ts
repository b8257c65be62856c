import { later, unlessAborted } from './clock.ts'
import { isLargeUpload, sendLarge } from './files/large-upload.ts'
import { hosts } from './hosts.ts'

export type Request = (url: string, init?: RequestInit) => Promise<Response>

const READS = ['arrayBuffer', 'blob', 'json', 'text'] as const

/**
 * Safari never says why a request or its answer ended: one that took too long would look as if the user had stopped it.
 * And it forgets the time limit of an `AbortSignal.any` that nobody listens to.
 */
const overTheNetwork: Request = async (url, init) => {
  const signal = init?.signal
  const answer = await unlessAborted(
    () => (init && isLargeUpload(init) ? sendLarge(url, init) : fetch(url, init)),
    signal,
  )
  for (const read of READS) {
    const whole = answer[read].bind(answer)
    Object.assign(answer, { [read]: () => unlessAborted<unknown>(whole, signal) })
  }
  return answer
}
let send: Request = overTheNetwork

/** Replaces the network in tests: `answer` gets every request. The returned function restores what was there before. */
export function useRequest(answer: Request): () => void {
  const before = send
  send = answer
  return () => {
    send = before
  }
}

/**
 * How long a service may take until its answer begins: less for a question, more for a request that has to upload
 * something first.
 */
const SILENT_MS = 20_000
const SENDING_MS = 120_000

/**
 * Sends a request. If it has no `signal` of its own, it fails when the answer does not begin in time. The rest of the
 * answer may take longer.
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
 * Sends a web request. Use this instead of `fetch`: tests and the stand-ins in `network/` can then answer in place of a
 * service. `hosts.played` has the stand-ins for hosts that users type, such as mail domains. A request without a
 * `signal` of its own fails when no answer begins within `silentMs`.
 */
export const request = (url: string, init?: RequestInit, silentMs?: number): Promise<Response> => {
  const { host } = new URL(url, 'http://localhost')
  const stage = hosts.played[host]
  return sendWithEnd(stage ? url.replace(/^https?:\/\/[^/]+/i, stage) : url, init, silentMs)
}
