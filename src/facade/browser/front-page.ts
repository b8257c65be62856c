// Which document the view shows. Any frame of any page can post to the app, and a call may arrive when its page is gone: so
// each document has a secret, and tells it together with a word that only a document of the expected origin was given.
import { toHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'
import { isTwetchUrl } from '#people/twetch/addresses.ts'
import { originatorOf } from '../app-wallet/permissions/originators.ts'
import type { Answer } from './page-bridge/channel.ts'
import { HANDLE, type PageHandle } from './page-bridge/page-handle.ts'

interface Site {
  origin: string
  /** What permissions know it by. */
  originator: string
}

export interface FrontPage extends Site {
  secret: string
}

const OFFERS_KEPT = 20

/** The address that the view reported last. */
let address = ''
let front: FrontPage | null = null
/** By the words that documents were given and did not answer yet, oldest first. */
const offers = new Map<string, Site>()

export const frontAddress = (): string => address
export const frontPage = (): FrontPage | null => front
export const isFront = ({ secret }: FrontPage): boolean => front?.secret === secret

export function forgetPages(): void {
  address = ''
  front = null
  offers.clear()
}

/** A site that the app opens signed in gets the key of the account behind "#in=": that is for the site alone. */
export const withoutLogin = (url: string): string => url.replace(/#in=[\w-]+\.[\w-]+$/, '')

const originOf = (url: string): string | null => (URL.canParse(url) ? new URL(url).origin : null)

/** The view went to another address: another origin is another document for sure. */
export function moveTo(url: string): void {
  address = withoutLogin(url)
  if (front?.origin !== originOf(url)) front = null
}

/** A line of script that gives the document in front a word to answer; null for an address that has no page to name. */
export function welcomeScript(): string | null {
  const originator = originatorOf(address)
  const origin = originOf(address)
  if (!originator || !origin) return null
  const word = toHex(randomBytes(16))
  offers.set(word, { origin, originator })
  for (const earlier of [...offers.keys()].slice(0, -OFFERS_KEPT)) offers.delete(earlier)
  return inPage(origin, 'welcome', word, { twetch: isTwetchUrl(address) })
}

/**
 * The document in front tells its secret, which it has as long as it lives. Nobody else knows the word that it was offered. Answers
 * whether it is new, or null when the message is of no page in front.
 */
export function pageIsHere(secret: unknown, offered: unknown): { isNew: boolean } | null {
  const word = String(offered)
  const offer = offers.get(word)
  if (!offer || typeof secret !== 'string' || offer.origin !== originOf(address)) return null
  // Earlier offers went to documents that are gone, or to this one.
  for (const earlier of [...offers.keys()]) {
    offers.delete(earlier)
    if (earlier === word) break
  }
  const isNew = front?.secret !== secret
  front = { ...offer, secret }
  return { isNew }
}

/** A line of script that answers a call in the document that made it. */
export const answerScript = (page: FrontPage, answer: Answer): string =>
  inPage(page.origin, 'answer', page.secret, answer)

/** `location` is the one thing that a page cannot fake, so the script looks there first. */
function inPage(origin: string, name: keyof PageHandle, key: string, given: object): string {
  // The key stands as it is: the page may have put a reader of its own in the place of JSON's.
  const args = `${JSON.stringify(key)},JSON.parse(${JSON.stringify(JSON.stringify(given))})`
  return `if(location.origin===${JSON.stringify(origin)})window.${HANDLE}?.${name}(${args})`
}
