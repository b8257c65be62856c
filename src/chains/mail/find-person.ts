// Finds people by what others call them: a name, a number, or name@domain. The domain may be a .vyk name.

import { shortJson } from '#chain/content/body.ts'
import { alsoNumber, partsOfName } from '#common/addresses/called-as.ts'
import { isPublicAddress, isPublicHost, withoutEndSlashes } from '#common/addresses/public-host.ts'
import { deadline } from '#common/clock.ts'
import { Failure, messageOf, NO_NETWORK } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import { plainLine } from '#common/texts/quoted.ts'

export const MAIL_BOX = 'vykmail'
const PATIENCE_MS = 10_000
/** How many characters of a host's own words to show. */
const WORDS_MAX = 200

export interface Person {
  identityKey: string
  /** The host of their message boxes. `mailBox` is the name of the box for mail there. */
  messageBox: string
  mailBox: string
  name: string | null
  number: number | null
}

interface Lookup {
  /** The address of the reader, the network's server. It knows the people of the app's own domains. */
  reader: string
  fetcher?: Request
}

interface Answer {
  ok: boolean
  json: unknown
}

const notLookedUp = () => new Failure('busy', 'That name could not be looked up. Try again in a minute.')

/**
 * Returns any answer, even a refusal; `json` is null if the answer is not JSON. If nobody can answer now, fails with
 * the code "busy": a payer then knows that nothing was paid.
 */
async function ask(url: string, fetcher: Request = request): Promise<Answer> {
  const answer = await fetcher(url, { signal: deadline(PATIENCE_MS) }).catch((cause) => {
    throw new Failure('busy', NO_NETWORK, { cause })
  })
  if (answer.status >= 500 || answer.status === 429) throw notLookedUp()
  return { ok: answer.ok, json: (await shortJson(answer).catch(() => null)) ?? null }
}

/** The host that a .vyk name points to. */
async function hostOfName(domain: string, { reader, fetcher }: Lookup): Promise<string> {
  const { ok, json } = await ask(`${reader}/api/name/resolve/${encodeURIComponent(domain)}`, fetcher)
  const target = pick(json, 'target')
  if (!ok || !pick(json, 'registered') || typeof target !== 'string' || !target.trim())
    throw new Failure('not-found', `${domain} has not said where its mail goes yet.`)
  const text = target.trim().toLowerCase()
  return /^https?:/.test(text) && URL.canParse(text) ? new URL(text).host : text
}

/** Where a domain's people are looked up; `{local}` stands for the name. */
async function lookupAddress(domain: string, lookup: Lookup): Promise<string> {
  const ours = `${lookup.reader}/api/mail/lookup/{local}`
  if (!domain || hosts.mailDomains.includes(domain)) return ours
  const host = domain.endsWith('.vyk') ? await hostOfName(domain, lookup) : domain
  if (hosts.mailDomains.includes(host)) return ours
  if (!isPublicHost(host)) throw new Failure('invalid', `${domain} points somewhere mail cannot go.`)
  const { ok, json } = await ask(`https://${host}/.well-known/vykmail`, lookup.fetcher).catch((failure: unknown) => {
    // A host without this file may seem silent, because browsers can hide its answer from the app.
    if (messageOf(failure) === NO_NETWORK && globalThis.navigator?.onLine !== false) return NO_ANSWER
    throw failure
  })
  const address = pick(json, 'lookup')
  if (!ok || typeof address !== 'string' || !address.includes('{local}') || !isPublicAddress(address))
    throw new Failure('not-found', `${domain} does not take Vyk Mail.`)
  return address
}

const NO_ANSWER: Answer = { ok: false, json: null }

const textIn = (answer: unknown, field: string): string | null => {
  const value = pick(answer, field)
  return typeof value === 'string' && value ? value : null
}

/** The host of a person's message boxes: one that the app knows, or one on the open web. Refuses any other. */
function messageBoxIn(answer: unknown, who: string): string {
  const named = textIn(answer, 'messageBox')
  const host = named === null ? hosts.mail : withoutEndSlashes(named)
  if (![hosts.mail, ...hosts.peerPay].includes(host) && !isPublicAddress(host))
    throw new Failure('invalid', `The message box of ${who} is somewhere mail cannot go.`)
  return host
}

export async function findPerson(who: string, lookup: Lookup): Promise<Person> {
  const { local, domain } = partsOfName(who)
  const address = await lookupAddress(domain, lookup)
  const isHere = address.startsWith(`${lookup.reader}/`)
  const isDigits = /^\$\d+$/.test(local)
  if (isHere && isDigits) throw alsoNumber(local)
  const name = isDigits ? local.slice(1) : local
  // At other hosts, refuse names with unusual signs: somebody there could choose a name that looks like another
  // person's.
  if (!isHere && !/^[\p{L}\p{M}\p{N}_.+-]+$/u.test(name)) throw new Failure('not-found', `Nobody is ${who.trim()}.`)
  const { ok, json } = await ask(address.replace('{local}', encodeURIComponent(name)), lookup.fetcher)
  const identityKey = textIn(json, 'identityKey')
  // An "OK" without any data may come from the login page of a Wi-Fi.
  if (ok && Object.keys(Object(json)).length === 0) throw notLookedUp()
  if (!ok || !identityKey || !isIdentityKey(identityKey))
    throw new Failure('not-found', plainLine(textIn(json, 'error') ?? '', WORDS_MAX) || `Nobody is ${who.trim()}.`)
  const number = Number(pick(json, 'number') ?? Number.NaN)
  return {
    identityKey: identityKey.toLowerCase(),
    messageBox: messageBoxIn(json, who.trim()),
    mailBox: textIn(json, 'mailBox') ?? MAIL_BOX,
    name: textIn(json, 'name'),
    number: Number.isFinite(number) ? number : null,
  }
}

/** A compressed public key, hex. */
export const isIdentityKey = (text: string): boolean => /^0[23][0-9a-f]{64}$/i.test(text)
