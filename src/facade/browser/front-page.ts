// Which document the view shows. Any frame of any page can post to the app, and a call may arrive when its page is gone: so
// each document gets a secret, by a script that only a document of the expected origin takes it from.
import { toHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'
import { isTwetchUrl } from '#people/twetch/addresses.ts'
import { originatorOf } from '../app-wallet/permissions/originators.ts'
import type { Answer } from './page-bridge/channel.ts'
import { HANDLE, type PageHandle } from './page-bridge/page-handle.ts'

export interface FrontPage {
  secret: string
  origin: string
  /** What permissions know it by. */
  originator: string
}

const OFFERS_KEPT = 20

/** The address that the view reported last. */
let address = ''
let front: FrontPage | null = null
/** What documents were offered and did not take yet, by secret, oldest first. */
const offers = new Map<string, FrontPage>()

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

/** A line of script that offers the document in front a secret; null for an address that has no page to name. */
export function welcomeScript(): string | null {
  const originator = originatorOf(address)
  const origin = originOf(address)
  if (!originator || !origin) return null
  const page = { secret: toHex(randomBytes(16)), origin, originator }
  offers.set(page.secret, page)
  for (const secret of [...offers.keys()].slice(0, -OFFERS_KEPT)) offers.delete(secret)
  return inPage(page, 'welcome', page.secret, { twetch: isTwetchUrl(address) })
}

/**
 * The document in front says which secret it goes by: the one just offered, or the one it had already when only its address
 * changed. Nobody else knows what was offered. Answers whether it is new, or null when the message is of no page in front.
 */
export function pageIsHere(secret: unknown, offered: unknown): { isNew: boolean } | null {
  const offer = offers.get(String(offered))
  if (!offer || typeof secret !== 'string' || offer.origin !== originOf(address)) return null
  // Earlier offers went to documents that are gone, or to this one.
  for (const earlier of [...offers.keys()]) {
    offers.delete(earlier)
    if (earlier === offer.secret) break
  }
  front = { ...offer, secret }
  return { isNew: secret === offer.secret }
}

/** A line of script that answers a call in the document that made it. */
export const answerScript = (page: FrontPage, answer: Answer): string => inPage(page, 'answer', page.secret, answer)

/** `location` is the one thing that a page cannot fake, so the script looks there first. */
function inPage(page: FrontPage, name: keyof PageHandle, ...args: unknown[]): string {
  const given = JSON.stringify(JSON.stringify(args))
  return `if(location.origin===${JSON.stringify(page.origin)})window.${HANDLE}?.${name}(...JSON.parse(${given}))`
}
