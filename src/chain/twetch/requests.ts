import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'

const JSON_ONLY = { accept: 'application/json' }

/** Twetch's answer to a question, whatever its status. */
export const askTwetch = (path: string, seconds: number, send: Request = request): Promise<Response> =>
  send(`${hosts.twetch}${path}`, { headers: JSON_ONLY, signal: deadline(seconds * 1000) })

/** The parsed answer; null if Twetch does not know what was asked for, or if the answer is not JSON. */
export async function readTwetch(path: string, seconds: number, send?: Request): Promise<unknown> {
  const answer = await askTwetch(path, seconds, send)
  if (answer.status === 404) return null
  if (!answer.ok) throw new Failure('refused', `Twetch answered ${answer.status}.`)
  return parseJson(await answer.text()) ?? null
}

/** Posts a record; returns the answer, whatever its status. */
export const postTwetch = (
  path: string,
  record: object,
  seconds: number,
  send: Request = request,
  headers: Record<string, string> = {},
): Promise<Response> =>
  send(`${hosts.twetch}${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...JSON_ONLY, ...headers },
    body: JSON.stringify(record),
    signal: deadline(seconds * 1000),
  })
