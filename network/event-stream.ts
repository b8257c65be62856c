// Answers that stay open, to send events as they happen.

/** Sends an event by its name; "" stands for an event without one. */
export type Tell = (event: string, data: unknown) => void

/**
 * An answer that stays open. `begin` gets the function that sends events, and returns the one to call at the end: when
 * the caller hangs up, or when `cut` is aborted.
 */
export function eventStream(begin: (line: Tell) => () => void, cut: AbortSignal): Response {
  const encoder = new TextEncoder()
  let end = () => {}
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      // The answer's headers are only sent along with its first bytes.
      controller.enqueue(encoder.encode(': open\n\n'))
      const leave = begin((event, data) =>
        controller.enqueue(encoder.encode(`${event && `event: ${event}\n`}data: ${JSON.stringify(data)}\n\n`)),
      )
      const close = () => {
        end()
        controller.close()
      }
      end = () => {
        cut.removeEventListener('abort', close)
        leave()
      }
      cut.addEventListener('abort', close)
    },
    cancel: () => end(),
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream', 'cache-control': 'no-store' } })
}
