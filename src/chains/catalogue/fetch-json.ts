import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'

const PATIENCE_MS = 20_000

/** The JSON that a public service answers. */
export async function fetchJson(url: string, init?: RequestInit): Promise<unknown> {
  const answer = await request(url, { signal: deadline(PATIENCE_MS), ...init })
  if (!answer.ok) throw new Failure('busy', `${new URL(url).host} answered ${answer.status}`)
  return answer.json()
}

export const postJson = (url: string, body: unknown): Promise<unknown> =>
  fetchJson(url, { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) })

/** The first usable answer of several endpoints that know the same. */
export async function postJsonToFirst(urls: readonly string[], body: unknown): Promise<unknown> {
  let failure: unknown = new Failure('busy', 'No endpoint answered.')
  for (const url of urls) {
    try {
      const answer = await postJson(url, body)
      if (!pick(answer, 'error') || pick(answer, 'result') !== undefined) return answer
      failure = new Failure('refused', 'refused')
    } catch (error) {
      failure = error
    }
  }
  throw failure
}
