// An answer of the reader, read once.

import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { MISFIT, type Shape } from '#common/shape.ts'
import { type ReaderInit, readerFetch } from './reader.ts'

export interface ReaderAnswer {
  ok: boolean
  status: number
  /** Its JSON; an empty record when it is none. */
  body: Record<string, unknown>
}

/** What is no JSON, such as the login page of a Wi-Fi that answers everything: no list in it is an empty list. */
const NO_JSON: ReaderAnswer['body'] = Object.freeze({})
const SENSELESS = 'The network gave an answer that makes no sense. Try again later.'

/** Whether it only asks, so that nothing has happened there when its answer makes no sense. */
export const isQuestion = ({ method = 'GET' }: RequestInit = {}): boolean => method.toUpperCase() === 'GET'

/** `asked`: nothing but a question, which what is no JSON leaves open. Of what was sent nobody knows then what became. */
export async function readAnswer(response: Response, asked = false): Promise<ReaderAnswer> {
  const json = parseJson(await response.text())
  if (asked && response.ok && json === undefined) return { ok: false, status: 502, body: { error: SENSELESS } }
  const body = typeof json === 'object' && json !== null && !Array.isArray(json) ? (json as ReaderAnswer['body']) : {}
  return { ok: response.ok, status: response.status, body: json === undefined ? NO_JSON : body }
}

/** Asked too often, or too slowly: the same question may be answered later. */
const isLater = (status: number): boolean => status >= 500 || status === 408 || status === 429

/** How servers word a status, without blanks: whatever stands in front of the reader answers so, and knows nothing of the matter. */
const STATUS_WORDS = new Set(
  `badrequest unauthorized unauthorised paymentrequired forbidden accessdenied notfound pagenotfound routenotfound
  methodnotallowed notacceptable requesttimeout conflict gone lengthrequired preconditionfailed payloadtoolarge
  requestentitytoolarge contenttoolarge uritoolong unsupportedmediatype misdirectedrequest unprocessableentity
  unprocessablecontent locked tooearly toomanyrequests internalserver internalservererror notimplemented badgateway
  serviceunavailable gatewaytimeout`.split(/\s+/),
)

/** What the reader itself says is wrong: "" for an answer that only repeats its status, such as "404 Not Found". */
export function reasonIn({ body }: Pick<ReaderAnswer, 'body'>): string {
  const said = typeof body.error === 'string' ? body.error.trim() : ''
  const letters = said.toLowerCase().replace(/[\d\s\p{P}]/gu, '')
  const plain = letters.replace(/^(?:https?|error|status|code)+/, '').replace(/error$/, '')
  return plain === '' || STATUS_WORDS.has(plain) ? '' : said
}

/** The failure to throw for an answer: the reader's own sentence, else ours. */
export const refusalOf = (answer: ReaderAnswer, otherwise: string): Failure =>
  new Failure(isLater(answer.status) ? 'busy' : 'refused', reasonIn(answer) || otherwise)

/** "The network answered 503.", unless the reader says more. */
export const networkAnswerError = (answer: ReaderAnswer): Failure =>
  refusalOf(answer, `The network answered ${answer.status}.`)

/** The answer as it came, refusals too: for those who tell them apart. */
export const readerAnswer = async (path: string, init?: ReaderInit): Promise<ReaderAnswer> =>
  readAnswer(await readerFetch(path, init), isQuestion(init))

/** Some host's "under maintenance", told as a success: its missing list is no empty one. */
const isOfSomethingElse = (body: ReaderAnswer['body'], read: unknown): boolean =>
  Object.values(read ?? {}).some(Array.isArray) && !Object.keys(read ?? {}).some((name) => Object.hasOwn(body, name))

/** What the answer says, read by a shape; a refusal and an answer of another shape are thrown in one sentence. */
export function bodyOf<Value>(answer: ReaderAnswer, shape: Shape<Value>): Value {
  if (!answer.ok) throw networkAnswerError(answer)
  const read = answer.body === NO_JSON ? MISFIT : shape(answer.body)
  if (read === MISFIT || isOfSomethingElse(answer.body, read)) throw new Failure('busy', SENSELESS)
  return read
}

/**
 * Asks the reader as anybody: `askReader('/api/declare/titles', record({ titles: listOf(Title) }))`. It ends after 12 seconds
 * a host; with `{ first: true }` only the first is asked.
 */
export const askReader = async <Value>(path: string, shape: Shape<Value>, init?: ReaderInit): Promise<Value> =>
  bodyOf(await readerAnswer(path, init), shape)

export const jsonPost = (body: object): RequestInit => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
})
