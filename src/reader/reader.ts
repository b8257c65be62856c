// The client of the maker's network server, the reader: the indexer of the apps' records and their back end.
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

/** Where the reader is asked, in order. */
export const readerBases = (): string[] => [hosts.reader, hosts.fallbackReader]

function ask(base: string, path: string, init: RequestInit): Promise<Response> {
  const headers = new Headers(init.headers)
  if (viewingAsMember()) headers.set('x-morvik-view', 'member')
  return request(base + path, { ...init, headers, signal: init.signal ?? deadline(FETCH_MS) })
}

/** The first host's answer; the second host's when the first is silent or broken. */
async function direct(path: string, init: RequestInit = {}): Promise<Response> {
  const first = await ask(hosts.reader, path, init).catch(() => null)
  return first && first.status < 500 ? first : ask(hosts.fallbackReader, path, init)
}

const sponsored = new SponsorQueue(direct, SPONSOR_PATH)

export interface ReaderInit extends RequestInit {
  /** The first host alone is asked: what it reckons by itself, such as odds and boards, the second does not have. */
  first?: true
}

/** Any answer of the reader, refusals too, for a path that begins with `/api/`. Sponsored records travel together. */
export function readerFetch(path: string, { first, ...init }: ReaderInit = {}): Promise<Response> {
  if (first) return init.body ? readerFetchOnce(path, init) : ask(hosts.reader, path, init)
  return path === SPONSOR_PATH && init.method?.toUpperCase() === 'POST' ? sponsored.post(init) : direct(path, init)
}

/** For work that must not be done twice, and for uploads: the first host alone, with minutes of time. */
export const readerFetchOnce = (path: string, init: RequestInit = {}): Promise<Response> =>
  ask(hosts.reader, path, { ...init, signal: init.signal ?? uploadSignal(SLOW_MS, init.body) })

/** The same for what may come twice without harm: the second host gets it when the first is silent. */
export const readerFetchSlow = (path: string, init: RequestInit): Promise<Response> =>
  readerFetchOnce(path, init).catch(() =>
    ask(hosts.fallbackReader, path, { ...init, signal: uploadSignal(SLOW_MS, init.body) }),
  )

/** The parsed JSON of the first host that gives some; a refusal is final. */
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
