// Knows which document the view shows. Any frame of any page can post to the app, and a call may arrive after its page
// is gone. So each document has a secret, and sends it to the app together with a word that only a document of the
// expected origin was given.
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

/** Removes the key that signs the user in at a site, behind "#in=": it is for that site alone. */
export const withoutLogin = (url: string): string => url.replace(/#in=[\w-]+\.[\w-]+$/, '')

const originOf = (url: string): string | null => (URL.canParse(url) ? new URL(url).origin : null)

/** Notes that the view went to another address. If the origin is another one, so is the document. */
export function moveTo(url: string): void {
  address = withoutLogin(url)
  if (front?.origin !== originOf(url)) front = null
}

/** A line of script that gives the document in front a word to send back; null if permissions have no name for its address. */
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
 * Takes the secret of the document in front, which keeps it for as long as it exists. Nobody else knows the word that
 * the document was offered. Returns whether the document is new, or null if the message is not from the one in front.
 */
export function pageIsHere(secret: unknown, offered: unknown): { isNew: boolean } | null {
  const word = String(offered)
  const offer = offers.get(word)
  if (!offer || typeof secret !== 'string' || offer.origin !== originOf(address)) return null
  // Forget this offer and all earlier ones: they went to documents that are gone, or to this one.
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

/** `location` is the one thing that a page cannot fake, so the script checks it first. */
function inPage(origin: string, name: keyof PageHandle, key: string, given: object): string {
  // Write the key into the script itself: the page may have replaced JSON's reader with its own, which would see it.
  const args = `${JSON.stringify(key)},JSON.parse(${JSON.stringify(JSON.stringify(given))})`
  return `if(location.origin===${JSON.stringify(origin)})window.${HANDLE}?.${name}(${args})`
}
