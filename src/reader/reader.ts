// Talks to the reader, the network's server. It indexes the records that apps write, and is the back end of these apps.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { uploadSignal } from '#common/files/upload.ts'
import { hosts } from '#common/hosts.ts'
import { type Request, request } from '#common/request.ts'
import { SponsorQueue } from './sponsor-queue.ts'
import { viewingAsMember } from './view-as-member.ts'

const FETCH_MS = 12_000
const JSON_MS = 20_000
const SLOW_MS = 120_000

export const SPONSOR_PATH = '/api/sponsor/opreturn'

/** The reader's hosts, in the order in which they are asked. */
export const readerBases = (): string[] => [hosts.reader, hosts.fallbackReader]

function ask(base: string, path: string, init: RequestInit): Promise<Response> {
  const headers = new Headers(init.headers)
  if (viewingAsMember()) headers.set('x-morvik-view', 'member')
  return request(base + path, { ...init, headers, signal: init.signal ?? deadline(FETCH_MS) })
}

/** Returns the first host's answer or, if that host is silent or broken, the second host's. */
async function direct(path: string, init: RequestInit = {}): Promise<Response> {
  const first = await ask(hosts.reader, path, init).catch(() => null)
  return first && first.status < 500 ? first : ask(hosts.fallbackReader, path, init)
}

const sponsored = new SponsorQueue(direct, SPONSOR_PATH)

export interface ReaderInit extends RequestInit {
  /** Asks only the first host. Some answers, such as odds and leaderboards, come from that host alone. */
  first?: true
}

/** Sends a request to the reader, for a path that begins with `/api/`. Returns refusals like any other answer. */
export function readerFetch(path: string, { first, ...init }: ReaderInit = {}): Promise<Response> {
  if (first) return init.body ? readerFetchOnce(path, init) : ask(hosts.reader, path, init)
  return path === SPONSOR_PATH && init.method?.toUpperCase() === 'POST' ? sponsored.post(init) : direct(path, init)
}

/** Asks only the first host, and gives it minutes to answer. For uploads, and for work that must not be done twice. */
export const readerFetchOnce = (path: string, init: RequestInit = {}): Promise<Response> =>
  ask(hosts.reader, path, { ...init, signal: init.signal ?? uploadSignal(SLOW_MS, init.body) })

/**
 * Like `readerFetchOnce`, for requests that may safely arrive twice: if the first host gives no answer, the second one
 * is asked.
 */
export const readerFetchSlow = (path: string, init: RequestInit): Promise<Response> =>
  readerFetchOnce(path, init).catch(() =>
    ask(hosts.fallbackReader, path, { ...init, signal: uploadSignal(SLOW_MS, init.body) }),
  )

/**
 * Returns JSON from the first host or, if that host fails, from the second. If the first host refuses, throws without
 * asking the second.
 */
export async function fetchReaderJson(path: string, init?: RequestInit, fetcher: Request = request): Promise<unknown> {
  let failure: unknown = new Failure('busy', 'the reader did not answer')
  for (const base of readerBases()) {
    try {
      const answer = await fetcher(base + path, { ...init, signal: deadline(JSON_MS) })
      if (answer.ok) return await answer.json()
      failure = new Failure(answer.status < 500 ? 'refused' : 'busy', `the reader answered ${answer.status}`)
      if (answer.status < 500) break
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
