// Listens to events that the reader sends. Unlike the browser's EventSource, this also connects again after an answer
// such as 502.
import { now, pause } from '#common/clock.ts'
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'

/** How long to wait before connecting again. Each quick failure doubles the wait, up to `AGAIN_MAX_MS`. */
const AGAIN_MS = 1_000
const AGAIN_MAX_MS = 30_000

interface EventStreamListener {
  /** Called for each event that carries JSON, with its name ("message" if it has none) and that JSON. */
  event(name: string, data: unknown): void
  /** The connection is open: now is the time to read what was missed before. */
  opened?(): void
  /** The server answered with an error, for example because it has forgotten the session. */
  refused?(status: number): void
  /** The connection has ended, or could not be made; another try will follow. */
  lost?(): void
}

export interface EventStream {
  /**
   * Ends the current connection. The next one follows after the usual wait. If the stream is already waiting to connect
   * again, it connects at once.
   */
  reopen(): void
  /** Like `reopen`, but not because anything failed: the wait is short, however often this is called. */
  renew(): void
  close(): void
}

/** `url` is called before each connection. If it throws, that counts as a failed connection. */
export function listenToEvents(url: () => string | Promise<string>, listener: EventStreamListener): EventStream {
  const closed = new AbortController()
  let connection = new AbortController()
  let again = AGAIN_MS
  async function keepListening(): Promise<void> {
    while (!closed.signal.aborted) {
      connection = new AbortController()
      const began = now()
      // An error only ends this connection. The loop makes another one.
      await readOnce(url, listener, connection.signal).catch(() => {})
      if (closed.signal.aborted) return
      listener.lost?.()
      // After a connection that lasted a while, start with a short wait again.
      if (now() - began > again) again = AGAIN_MS
      connection = new AbortController()
      const endPause = () => connection.abort()
      globalThis.addEventListener?.('online', endPause)
      await pause(again, connection.signal).catch(() => {})
      globalThis.removeEventListener?.('online', endPause)
      again = Math.min(2 * again, AGAIN_MAX_MS)
    }
  }
  void keepListening()
  return {
    reopen: () => connection.abort(),
    renew: () => {
      again = AGAIN_MS
      connection.abort()
    },
    close: () => {
      closed.abort()
      connection.abort()
    },
  }
}

async function readOnce(
  url: () => string | Promise<string>,
  listener: EventStreamListener,
  ended: AbortSignal,
): Promise<void> {
  const headers = { Accept: 'text/event-stream' }
  const answer = await request(await url(), { headers, cache: 'no-store', signal: ended })
  if (ended.aborted) return
  if (answer.ok) listener.opened?.()
  else listener.refused?.(answer.status)
  const reader = answer.ok ? answer.body?.getReader() : undefined
  const decoder = new TextDecoder()
  let rest = ''
  for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
    const blocks = (rest + decoder.decode(part.value, { stream: true })).replaceAll('\r\n', '\n').split('\n\n')
    rest = blocks.pop() ?? ''
    for (const block of blocks) {
      if (ended.aborted) return
      tell(listener, block)
    }
  }
}

function tell(listener: EventStreamListener, block: string): void {
  let name = 'message'
  const lines: string[] = []
  for (const line of block.split('\n')) {
    const [, field, value = ''] = /^(\w+)(?:: ?(.*))?$/.exec(line) ?? []
    if (field === 'event') name = value
    if (field === 'data') lines.push(value)
  }
  const data = parseJson(lines.join('\n'))
  if (data === undefined) return
  try {
    listener.event(name, data)
  } catch (error) {
    // An error in handling one event must not end the stream.
    console.error(error)
  }
}
