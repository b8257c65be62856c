// Fetches levels. Each is kept for the whole visit, so going back needs no request.
import { deadline } from '#common/clock.ts'
import { jsonOf } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerBase } from '../reader.ts'
import { type Level, type LevelAnswer, prepare } from './level.ts'

const LIMIT_MS = 25_000

/** What went wrong, in a sentence for the user. */
export class LoadError extends Error {
  /** The HTTP status, if the server answered with an error; otherwise 0. */
  readonly status: number

  constructor(message: string, status = 0) {
    super(message)
    this.status = status
  }
}

const levels = new Map<string, Level>()
const pending = new Map<string, Promise<Level>>()

/**
 * Returns the level of a path. Callers that ask at the same time share one request, and a path that failed can be asked
 * for again.
 */
export function load(at: string): Promise<Level> {
  const known = levels.get(at)
  if (known) return Promise.resolve(known)
  const asked = pending.get(at) ?? ask(at).finally(() => pending.delete(at))
  pending.set(at, asked)
  return asked
}

export const isLoaded = (at: string): boolean => levels.has(at)

/** Asks the reader about a path, even if its level is kept. */
export const askLevel = (at: string, signal?: AbortSignal): Promise<Response> =>
  request(`${readerBase()}/api/sumaris?at=${encodeURIComponent(at)}`, {
    headers: { Accept: 'application/json' },
    ...(signal && { signal }),
  })

async function ask(at: string): Promise<Level> {
  const limit = deadline(LIMIT_MS)
  let answer: Response
  let body: unknown
  try {
    answer = await askLevel(at, limit)
    // An error page is not JSON, and means nothing to the user.
    body = await jsonOf(answer).catch(() => null)
  } catch {
    throw new LoadError(limit.aborted ? 'The server took too long to answer.' : 'Could not reach the server.')
  }
  if (limit.aborted) throw new LoadError('The server took too long to answer.')
  if (!answer.ok) {
    const said = (body as { error?: unknown } | null)?.error
    const sentence = typeof said === 'string' && said ? said : `The server answered with an error (${answer.status}).`
    throw new LoadError(sentence, answer.status)
  }
  if (!isLevel(body)) throw new LoadError('The server sent something this page cannot read.')
  const level = prepare(body, at)
  levels.set(at, level)
  return level
}

export const isLevel = (body: unknown): body is LevelAnswer =>
  typeof body === 'object' && body !== null && Array.isArray((body as { nodes?: unknown }).nodes)
