// Answers that stay open, for what happens later.

/** Sends an event by its name; "" for those without one. */
export type Tell = (event: string, data: unknown) => void

/**
 * An answer that stays open: what `begin` tells goes out as events, and what it returns is called at the end, which comes from
 * the caller or by `cut`.
 */
export function eventStream(begin: (line: Tell) => () => void, cut: AbortSignal): Response {
  const encoder = new TextEncoder()
  let end = () => {}
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      // The answer's head leaves with its first bytes.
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
