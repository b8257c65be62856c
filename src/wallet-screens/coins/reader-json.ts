/*
 * Requests a path under `/api` and returns its parsed JSON, or throws a `Failure` for an
 * unsuccessful status. A body that cannot be parsed becomes null, and null does not count as a
 * result even when the status is fine.
 */
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { readerFetch } from '#reader/reader.ts'

/** What the reader answers under `/api`; a refusal throws its own words. */
export async function readerGetJson(path: string, init?: RequestInit): Promise<unknown> {
  const answer = await readerFetch(`/api${path}`, init)
  const json: unknown = await answer.json().catch(() => null)
  if (answer.ok && json !== null) return json
  const error = pick(json, 'error')
  const words = typeof error === 'string' && error ? error : `The network answered ${answer.status}.`
  throw new Failure(answer.status < 500 ? 'refused' : 'busy', words)
}
