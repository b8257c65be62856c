// Sends questions to the ordinals indexer: a few at a time, with the user's key, and again if the indexer is busy or
// slow.
import { deadline, pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { request } from '#common/request.ts'
import { type IndexerLane, inSlot } from './slots.ts'

const TIME_LIMIT_MS = 12_000
const LAST_TIME_LIMIT_MS = 30_000
const REFUSALS_MAX = 5
const FIRST_WAIT_MS = 700
const JITTER_MS = 400
const PATIENT_WAITS_MS = [3_000, 10_000, 30_000]

let apiKey = ''

/** Sets the user's own key for the indexer; an empty text removes it. */
export function setIndexerApiKey(key: string): void {
  apiKey = key
}

const isTimeOut = (error: unknown): boolean => error instanceof Error && error.name === 'TimeoutError'

async function ask(path: string, init: RequestInit, lane: IndexerLane): Promise<unknown> {
  const headers = {
    Accept: 'application/json',
    ...(apiKey && { Authorization: `Bearer ${apiKey}` }),
    ...(init.body && { 'Content-Type': 'application/json' }),
  }
  let limit = TIME_LIMIT_MS
  for (let refusals = 0; ; ) {
    try {
      const response = await inSlot(lane, () =>
        request(`${hosts.ordinals}${path}`, { ...init, headers, signal: deadline(limit) }),
      )
      if (response.status === 429 && refusals < REFUSALS_MAX) {
        const jitter = ((randomBytes(1)[0] ?? 0) / 255) * JITTER_MS
        await pause(2 ** refusals++ * FIRST_WAIT_MS + jitter)
        continue
      }
      if (!response.ok)
        throw new Failure(response.status === 429 ? 'busy' : 'refused', `1Sat indexer returned ${response.status}`)
      return read(await response.text())
    } catch (error) {
      if (!isTimeOut(error)) throw error
      if (limit === LAST_TIME_LIMIT_MS) throw new Failure('busy', '1Sat indexer did not answer in time')
      limit = LAST_TIME_LIMIT_MS
    }
  }
}

function read(text: string): unknown {
  const answer = text === '' ? [] : parseJson(text)
  if (answer === undefined) throw new Failure('damaged', '1Sat indexer sent an answer that cannot be read')
  return answer
}

/** Returns the parsed answer. An empty answer counts as an empty list. */
export const indexerGet = (path: string, lane: IndexerLane = 'rest'): Promise<unknown> => ask(path, {}, lane)

/**
 * The rows of a list. An answer of `null` counts as an empty list. Throws for anything else that is not a list: if that
 * counted as empty, too, the address's assets would vanish.
 */
export async function indexerRows(path: string, get = indexerGet, lane?: IndexerLane): Promise<unknown[]> {
  const answer = (await get(path, lane)) ?? []
  if (!Array.isArray(answer)) throw new Failure('damaged', '1Sat indexer sent an answer that is no list')
  return answer
}

export const indexerPost = (path: string, body: unknown, first = false): Promise<unknown> =>
  ask(path, { method: 'POST', body: JSON.stringify(body) }, first ? 'first' : 'rest')

/** Like `indexerGet`, but if the connection is lost, asks again after 3, 10 and 30 seconds. */
export async function indexerGetPatiently(path: string, lane: IndexerLane = 'rest'): Promise<unknown> {
  for (const wait of PATIENT_WAITS_MS)
    try {
      return await indexerGet(path, lane)
    } catch (error) {
      // Only ask again after a lost connection. Anything else is a `Failure`, such as a refusal or a silent indexer.
      if (error instanceof Failure) throw error
      await pause(wait)
    }
  return indexerGet(path, lane)
}
