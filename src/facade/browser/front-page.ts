// Knows which document the view shows. Any frame of any page can post messages to the app, and some arrive after their
// page is gone. So each document has a secret. It tells the app this secret together with a word that the app gives
// only to documents of the expected site.
import { toHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'
import { isTwetchUrl } from '#people/twetch/addresses.ts'
import { originatorOf } from '../app-wallet/permissions/originators.ts'
import type { Answer } from './page-bridge/channel.ts'
import { HANDLE, type PageHandle } from './page-bridge/page-handle.ts'

interface Site {
  origin: string
  /** The name under which permissions know the site. */
  originator: string
}

export interface FrontPage extends Site {
  secret: string
}

const OFFERS_KEPT = 20

/** The address that the view was asked to open, or that it has reported since. */
let address = ''
let front: FrontPage | null = null
/**
 * The words that documents were given and have not sent back yet, each with the site it was meant for. Oldest first.
 */
const offers = new Map<string, Site>()

export const frontAddress = (): string => address
export const frontPage = (): FrontPage | null => front
export const isFront = ({ secret }: FrontPage): boolean => front?.secret === secret

export function forgetPages(): void {
  address = ''
  front = null
  offers.clear()
}

/** Removes "#in=…", the key that signs the user in at a site. Only that site may have it. */
export const withoutLogin = (url: string): string => url.replace(/#in=[\w-]+\.[\w-]+$/, '')

const originOf = (url: string): string | null => (URL.canParse(url) ? new URL(url).origin : null)

/** Notes that the view went to another address. If the origin has changed, the document is another one, too. */
export function moveTo(url: string): void {
  address = withoutLogin(url)
  if (front?.origin !== originOf(url)) front = null
}

/**
 * Returns a line of script that gives the document in front a word to send back. Returns null for an address that a
 * question to the user could not name.
 */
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
 * Notes the secret of the document in front, which proves itself with the word that it was offered. Returns whether the
 * document is new, or null if the message comes from another document.
 */
export function pageIsHere(secret: unknown, offered: unknown): { isNew: boolean } | null {
  const word = String(offered)
  const offer = offers.get(word)
  if (!offer || typeof secret !== 'string' || offer.origin !== originOf(address)) return null
  // Forget this offer and the earlier ones: they were made to this document, or to documents that are gone.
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

/**
 * Returns a line of script that calls the bridge in the page. The script first checks `location`, which a page can't
 * fake.
 */
function inPage(origin: string, name: keyof PageHandle, key: string, given: object): string {
  // Write the key into the script as it is. The page may have replaced `JSON.parse`, and could then read what passes
  // through it.
  const args = `${JSON.stringify(key)},JSON.parse(${JSON.stringify(JSON.stringify(given))})`
  return `if(location.origin===${JSON.stringify(origin)})window.${HANDLE}?.${name}(${args})`
}
