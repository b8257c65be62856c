/*
 * Requests JSON with a time limit and returns it as `unknown`, so callers must check its shape.
 */
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { jsonOf } from '#common/json.ts'
import { request } from '#common/request.ts'

const PATIENCE_MS = 20_000

/** Fetches JSON. Fails if the service answers with an error status. */
export async function fetchJson(url: string, init?: RequestInit): Promise<unknown> {
  // `init` is spread last, so a `signal` in it replaces the deadline.
  const answer = await request(url, { signal: deadline(PATIENCE_MS), ...init })
  // Names only the host, which keeps addresses in the path out of the message.
  if (!answer.ok) throw new Failure('busy', `${new URL(url).host} answered ${answer.status}`)
  return jsonOf(answer)
}

export const postJson = (url: string, body: unknown): Promise<unknown> =>
  fetchJson(url, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })
