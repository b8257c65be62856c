// What a service of the local network is, and how its answers reach the app.
import { pause } from '#common/clock.ts'
import type { Hosts } from '#common/hosts.ts'
import type { Sockets } from './sockets.ts'
import type { World } from './world.ts'

export interface Service {
  /** Each name is an address of its own (`/name/…`) with faults of its own; all of them answer from one state. */
  names: readonly string[]
  /** Which hosts of the app it plays; `at` gives the address of a name. */
  hosts: (at: (name: string) => string) => Partial<Hosts>
  /**
   * Its paths, made once for each network, so that whatever their functions remember lives as long as the network.
   * Background work has to stop when `closed` is aborted.
   */
  routes: (world: World, closed: AbortSignal) => Routes
  sockets?: (world: World) => Sockets
}

/**
 * Maps method and path to an answer. `:name` stands for one part of the path; paths without such a part are tried
 * first. A `Response` is sent as it is, undefined is a 404, and anything else goes out as JSON.
 */
export type Routes = Record<string, (call: Call) => unknown>

export interface Call {
  request: Request
  query: URLSearchParams
  /** The part of the path that `:name` stands for. */
  part: (name: string) => string
  faults: Faults
}

/** Trouble that a test or the control page makes at one address. */
export interface Faults {
  /** Milliseconds before anything happens. */
  delay?: number
  /** Closes the connection before anything is done. */
  drop?: boolean
  /** Takes the connection and never answers; nothing is done. */
  silence?: boolean
  /** Closes the connection once the work is done. */
  loseAnswer?: boolean
  refuse?: { status: number; text?: string; retryAfter?: number }
  /** For how many milliseconds a new transaction is missing from lists and balances. */
  lag?: number
  /** Answers with another transaction than the one asked for. */
  mixUp?: boolean
  /** What the broadcaster calls the state of a transaction that it takes. */
  txStatus?: string
  /** Hits only calls whose address contains this text. */
  only?: string
  /** How many calls it hits before it ends. */
  times?: number
}

/** Refuses a call with a text, or with a record sent as JSON: `throw new Refused(404, { error: 'No such name.' })`. */
export class Refused extends Error {
  readonly response: Response

  constructor(status: number, body: string | object) {
    super(`Refused with status ${status}.`)
    this.response = typeof body === 'string' ? new Response(body, { status }) : Response.json(body, { status })
  }
}

/** The JSON record that a call carries; anything else is refused. */
export async function recordIn(call: Call): Promise<Record<string, unknown>> {
  const body: unknown = await call.request.json().catch(() => null)
  if (typeof body !== 'object' || body === null)
    throw new Refused(400, { error: 'The request carries no JSON record.' })
  return body as Record<string, unknown>
}

/** A field of such a record that must be a list of texts, at most `most` of them. */
export function textsIn(body: Record<string, unknown>, field: string, most = Number.POSITIVE_INFINITY): string[] {
  const texts = body[field]
  if (!Array.isArray(texts) || !texts.every((text) => typeof text === 'string'))
    throw new Refused(400, { error: `"${field}" is not a list of texts.` })
  if (texts.length > most) throw new Refused(400, { error: `"${field}" holds more than ${most}.` })
  return texts
}

interface Route {
  method: string
  path: RegExp
  answer: Routes[string]
}

const routeOf = ([name, answer]: [string, Routes[string]]): Route => {
  const [method = '', path = ''] = name.split(' ')
  return { method, path: new RegExp(`^${path.replace(/[.]/g, '\\$&').replace(/:(\w+)/g, '(?<$1>[^/]+)')}$`), answer }
}

/** Answers calls whose path begins after the service's name. */
export function answerer(routes: Routes): (request: Request, path: string, faults: Faults) => Promise<Response> {
  // So that "/market/listings" is not taken for "/market/:token".
  const named = (name: string) => Number(name.includes(':'))
  const table = Object.entries(routes)
    .sort(([a], [b]) => named(a) - named(b))
    .map(routeOf)
  return async (request, path, faults) => {
    for (const { method, path: pattern, answer } of table) {
      const parts = method === request.method && pattern.exec(path)
      if (!parts) continue
      const query = new URL(request.url).searchParams
      const part = (name: string) => decodeURIComponent(parts.groups?.[name] ?? '')
      try {
        return responseOf(await answer({ request, query, part, faults }))
      } catch (error) {
        if (error instanceof Refused) return error.response
        throw error
      }
    }
    return responseOf(undefined)
  }
}

function responseOf(answer: unknown): Response {
  if (answer instanceof Response) return answer
  return answer === undefined ? new Response('Not Found', { status: 404 }) : Response.json(answer)
}

/** Does the work, with the faults that come before and after it; null closes the connection without an answer. */
export async function withFaults(faults: Faults, work: () => Promise<Response>): Promise<Response | null> {
  if (faults.delay) await pause(faults.delay)
  if (faults.drop) return null
  if (faults.silence) return new Promise(() => {})
  if (faults.refuse) {
    const { status, text = '', retryAfter } = faults.refuse
    return new Response(text, { status, headers: retryAfter ? { 'retry-after': String(retryAfter) } : {} })
  }
  const response = await work()
  return faults.loseAnswer ? null : response
}

const HEADERS =
  'content-type, accept, authorization, range, x-morvik-session, x-morvik-view, x-chat-upload, x-twetch-user, x-twetch-ts, x-twetch-sig, x-topics, x-aggregation'

/** Lets pages of other origins read the answer, with the headers that the real services take. */
export function allowPages(request: Request, response: Response): Response {
  const asked = request.headers.get('access-control-request-headers') ?? ''
  const signed = asked.split(',').filter((name) => /^\s*x-bsv-/i.test(name))
  const headers = new Headers(response.headers)
  headers.set('access-control-allow-origin', '*')
  headers.set('access-control-expose-headers', '*')
  if (request.method === 'OPTIONS') {
    headers.set('access-control-allow-methods', 'GET, POST, PUT, DELETE')
    headers.set('access-control-allow-headers', [HEADERS, ...signed].join(','))
    headers.set('access-control-max-age', '600')
  }
  return new Response(response.body, { status: response.status, headers })
}
