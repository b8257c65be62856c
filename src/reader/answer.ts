// Reads the reader's answers, refusals included.

import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { MISFIT, type Shape } from '#common/shape.ts'
import { type ReaderInit, readerFetch } from './reader.ts'

export interface ReaderAnswer {
  ok: boolean
  status: number
  /** The answer's JSON object. If the answer is anything else, this is empty or has an `error` that the app wrote. */
  body: Record<string, unknown>
}

/** The body of an answer that is not JSON, such as the login page of a Wi-Fi network. `bodyOf` refuses it. */
const NO_JSON: ReaderAnswer['body'] = Object.freeze({})
const SENSELESS = 'The network gave an answer that makes no sense. Try again later.'

/** Whether a request only reads from the server, and changes nothing there. */
export const isQuestion = ({ method = 'GET' }: RequestInit = {}): boolean => method.toUpperCase() === 'GET'

/**
 * Reads an answer. Set `asked` for a request that changes nothing on the server: a success that is not JSON then counts
 * as a failure. After any other request, such an answer stays a success, because the server may have done the work.
 */
export async function readAnswer(response: Response, asked = false): Promise<ReaderAnswer> {
  const json = parseJson(await response.text())
  if (asked && response.ok && json === undefined) return { ok: false, status: 502, body: { error: SENSELESS } }
  const body = typeof json === 'object' && json !== null && !Array.isArray(json) ? (json as ReaderAnswer['body']) : {}
  return { ok: response.ok, status: response.status, body: json === undefined ? NO_JSON : body }
}

/** Whether the same request may work later: the server failed, ran out of time or was asked too often. */
const isLater = (status: number): boolean => status >= 500 || status === 408 || status === 429

/**
 * The usual names of HTTP statuses, without spaces. An error text that is only such a name doesn't say what went wrong.
 */
const STATUS_WORDS = new Set(
  `badrequest unauthorized unauthorised paymentrequired forbidden accessdenied notfound pagenotfound routenotfound
  methodnotallowed notacceptable requesttimeout conflict gone lengthrequired preconditionfailed payloadtoolarge
  requestentitytoolarge contenttoolarge uritoolong unsupportedmediatype misdirectedrequest unprocessableentity
  unprocessablecontent locked tooearly toomanyrequests internalserver internalservererror notimplemented badgateway
  serviceunavailable gatewaytimeout`.split(/\s+/),
)

/** What the reader itself says went wrong; "" if it says nothing or only its status, such as "404 Not Found". */
export function reasonIn({ body }: Pick<ReaderAnswer, 'body'>): string {
  const said = typeof body.error === 'string' ? body.error.trim() : ''
  const letters = said.toLowerCase().replace(/[\d\s\p{P}]/gu, '')
  const plain = letters.replace(/^(?:https?|error|status|code)+/, '').replace(/error$/, '')
  return plain === '' || STATUS_WORDS.has(plain) ? '' : said
}

/** The failure to throw for a refusal, in the reader's own words or, if it has none, in the words of `otherwise`. */
export const refusalOf = (answer: ReaderAnswer, otherwise: string): Failure =>
  new Failure(isLater(answer.status) ? 'busy' : 'refused', reasonIn(answer) || otherwise)

/** "The network answered 503.", unless the reader says more. */
export const networkAnswerError = (answer: ReaderAnswer): Failure =>
  refusalOf(answer, `The network answered ${answer.status}.`)

/** Asks the reader. A refusal is returned like any other answer, not thrown. */
export const readerAnswer = async (path: string, init?: ReaderInit): Promise<ReaderAnswer> =>
  readAnswer(await readerFetch(path, init), isQuestion(init))

/**
 * Whether the answer has none of the expected fields, although a list is expected. Some hosts send "under maintenance"
 * as a success, which must not be read as an empty list.
 */
const isOfSomethingElse = (body: ReaderAnswer['body'], read: unknown): boolean =>
  Object.values(read ?? {}).some(Array.isArray) && !Object.keys(read ?? {}).some((name) => Object.hasOwn(body, name))

/** Returns what the answer says, read by the shape. Throws if it is a refusal or does not fit the shape. */
export function bodyOf<Value>(answer: ReaderAnswer, shape: Shape<Value>): Value {
  if (!answer.ok) throw networkAnswerError(answer)
  const read = answer.body === NO_JSON ? MISFIT : shape(answer.body)
  if (read === MISFIT || isOfSomethingElse(answer.body, read)) throw new Failure('busy', SENSELESS)
  return read
}

/**
 * Asks the reader without signing in: `askReader('/api/declare/titles', record({ titles: listOf(Title) }))`. Each host
 * has 12 seconds to answer. With `{ first: true }`, only the first host is asked, and gets more time if the request has
 * a body.
 */
export const askReader = async <Value>(path: string, shape: Shape<Value>, init?: ReaderInit): Promise<Value> =>
  bodyOf(await readerAnswer(path, init), shape)

export const jsonPost = (body: object): RequestInit => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
})
