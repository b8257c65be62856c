// Events that the reader sends by itself, for as long as somebody listens. Unlike the browser's own client it goes through
// `request`, and comes back after an answer such as 502, too.
import { now, pause } from '#common/clock.ts'
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'

/** The first pause before the next try; each failure doubles it. */
const AGAIN_MS = 1_000
const AGAIN_MAX_MS = 30_000

interface EventStreamListener {
  /** Each event by its name ("message" when it has none), with its JSON. */
  event(name: string, data: unknown): void
  /** A connection stands: what was missed before it can be read now. */
  opened?(): void
  /** The server would not have it, such as for a session that it has forgotten. */
  refused?(status: number): void
  /** The connection is lost; the next one is on its way. */
  lost?(): void
}

export interface EventStream {
  /** Gives this connection up for a new one, or ends the pause before the next. */
  reopen(): void
  close(): void
}

/** `url` is asked at each connection; a failure there is one of the connection. */
export function listenToEvents(url: () => string | Promise<string>, listener: EventStreamListener): EventStream {
  const closed = new AbortController()
  let connection = new AbortController()
  async function keepListening(): Promise<void> {
    let again = AGAIN_MS
    while (!closed.signal.aborted) {
      connection = new AbortController()
      const began = now()
      // How a connection ended makes no difference: there has to be another.
      await readOnce(url, listener, connection.signal).catch(() => {})
      if (closed.signal.aborted) return
      listener.lost?.()
      // One that held for a while was a good one.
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
    // A fault over one event must not end the stream.
    console.error(error)
  }
}
