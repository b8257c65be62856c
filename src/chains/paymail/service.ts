// Other people's paymail services: how they are found and asked.

import { shortJson } from '#chain/content/body.ts'
import { isPublicHost } from '#common/addresses/public-host.ts'
import { deadline, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import { plainLine } from '#common/texts/quoted.ts'
import { type SrvRecord, srvQuestion, srvRecordsIn } from './srv.ts'

const PAYMAIL_TIMEOUT_MS = 20_000
const KEPT_MS = 600_000

/** The ids under which paymail services publish what they can do. */
export const PAYMAIL_CAPABILITY_IDS = {
  /** Names the outputs to pay. */
  destination: '2a40af698840',
  /** Takes the payment as a raw transaction. */
  receive: '5f1323cddf31',
  /** Takes the payment as BEEF. */
  beef: '5c55a7fdb7bb',
} as const

export interface PaymailOptions {
  fetcher?: Request
  /** Resolves DNS SRV records. If not set, a resolver is asked over HTTPS. */
  srv?: (name: string) => Promise<SrvRecord[]>
  /** Unix seconds. */
  now?: () => number
}

/** Capability id → the address to ask, with `{alias}` and `{domain.tld}` in it. */
export type Capabilities = Readonly<Record<string, unknown>>

interface PaymailAnswer {
  ok: boolean
  status: number
  /** The answer's JSON; an empty record if there is none. */
  j: unknown
}

export async function paymailFetch(
  { fetcher = request }: PaymailOptions,
  url: string,
  init?: RequestInit,
  read = shortJson,
): Promise<PaymailAnswer> {
  const answer = await fetcher(url, { ...init, signal: deadline(PAYMAIL_TIMEOUT_MS) })
  return { ok: answer.ok, status: answer.status, j: (await read(answer).catch(() => null)) ?? {} }
}

export const postPaymail = (
  options: PaymailOptions,
  url: string,
  body: unknown,
  read = shortJson,
): Promise<PaymailAnswer> => {
  const headers = { 'content-type': 'application/json' }
  return paymailFetch(options, url, { method: 'POST', headers, body: JSON.stringify(body) }, read)
}

/**
 * Turns a failed request into an error with the code "busy". Use this only for requests that are made before anything
 * is paid, because "busy" tells the payer that nothing was paid.
 */
export const unreached =
  (domain: string) =>
  (cause: unknown): never => {
    throw new Failure('busy', `${domain} could not be reached. Check the address and the connection, and try again.`, {
      cause,
    })
  }

const WORDS_MAX = 200

/**
 * The beginning of a refusal in the service's own words; an empty text when it has none. A long text would push what
 * the app says about the payment out of sight.
 */
export function refusalIn(answer: unknown): string {
  const words = [pick(answer, 'message'), pick(answer, 'error')]
  return plainLine(words.find((word): word is string => typeof word === 'string' && word !== '') ?? '', WORDS_MAX)
}

/** Where a domain's service is: its own host unless its SRV record names another. */
async function hostOf(domain: string, options: PaymailOptions): Promise<string> {
  const { srv = async (name) => srvRecordsIn((await paymailFetch(options, srvQuestion(name))).j) } = options
  const records = await srv(`_bsvalias._tcp.${domain}`).catch(() => [])
  const [first] = records.toSorted((a, b) => (a.priority ?? 0) - (b.priority ?? 0))
  if (!first || !/^[a-z0-9.-]+$/i.test(first.name)) return domain
  const { name, port = 443 } = first
  return name.replace(/\.$/, '') + (port === 443 ? '' : `:${port}`)
}

const kept = new Map<string, { at: number; capabilities: Capabilities }>()

export async function paymailCapabilities(domain: string, options: PaymailOptions = {}): Promise<Capabilities> {
  const known = kept.get(domain)
  if (known && now() - known.at < KEPT_MS) return known.capabilities
  const host = await hostOf(domain, options)
  const answer = isPublicHost(host)
    ? await paymailFetch(options, `https://${host}/.well-known/bsvalias`).catch(unreached(domain))
    : null
  const capabilities = pick(answer?.j, 'capabilities')
  if (!answer?.ok || typeof capabilities !== 'object' || capabilities === null)
    throw new Failure('not-found', `${domain} does not answer paymail.`)
  kept.set(domain, { at: now(), capabilities: capabilities as Capabilities })
  return capabilities as Capabilities
}
