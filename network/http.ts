// A web server that works with the platform's own `Request` and `Response`.
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { messageOf } from '#common/errors.ts'

/** Null closes the connection without an answer. */
export type Answer = (request: Request) => Promise<Response | null>

interface Listener {
  port: number
  server: Server
  close: () => Promise<void>
}

async function requestOf(incoming: IncomingMessage): Promise<Request> {
  const headers = new Headers()
  for (const [name, value] of Object.entries(incoming.headers)) if (value) headers.set(name, String(value))
  const method = incoming.method ?? 'GET'
  const chunks: Buffer[] = []
  for await (const chunk of incoming) chunks.push(chunk)
  const body = method === 'GET' || method === 'HEAD' ? null : Buffer.concat(chunks)
  return new Request(`http://${incoming.headers.host ?? 'localhost'}${incoming.url ?? '/'}`, { method, headers, body })
}

/**
 * Cuts the answer down to the range that was asked for ("bytes=1000-"), as players do when somebody skips ahead.
 * Answers that don't offer ranges stay whole.
 */
async function partOf(request: Request, whole: Response): Promise<Response> {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get('range') ?? '') ?? []
  if (from === undefined || whole.status !== 200 || whole.headers.get('accept-ranges') !== 'bytes') return whole
  const bytes = new Uint8Array(await whole.arrayBuffer())
  const part = bytes.slice(Number(from), to ? Number(to) + 1 : undefined)
  const headers = new Headers(whole.headers)
  headers.set('content-length', String(part.length))
  if (part.length === 0) {
    headers.set('content-range', `bytes */${bytes.length}`)
    return new Response(null, { status: 416, headers })
  }
  headers.set('content-range', `bytes ${from}-${Number(from) + part.length - 1}/${bytes.length}`)
  return new Response(part, { status: 206, headers })
}

async function serve(answer: Answer, incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
  const request = await requestOf(incoming)
  const response = await answer(request).catch((error: unknown) => {
    console.error(`${request.method} ${request.url}:`, error)
    return new Response(messageOf(error), { status: 500 })
  })
  if (!response) {
    incoming.socket.destroy()
    return
  }
  const { status, headers, body } = await partOf(request, response)
  outgoing.writeHead(status, Object.fromEntries(headers))
  if (!body) outgoing.end()
  else await pipeline(Readable.fromWeb(body as ReadableStream), outgoing)
}

/** Answers requests at the port (0 takes any free one), or at the first free port after it. */
export async function listen(answer: Answer, port = 0, host = '127.0.0.1'): Promise<Listener> {
  const server = createServer((incoming, outgoing) => {
    // `serve` handles errors of `answer` itself: what fails here is a caller that hung up.
    serve(answer, incoming, outgoing).catch(() => outgoing.destroy())
  })
  await bind(server, port, host)
  return {
    port: (server.address() as AddressInfo).port,
    server,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

async function bind(server: Server, port: number, host: string): Promise<void> {
  try {
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port, host, () => {
        server.off('error', reject)
        resolve()
      })
    })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
    await bind(server, port + 1, host)
  }
}
