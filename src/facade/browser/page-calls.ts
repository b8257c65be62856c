// Answers what web pages ask for through the bridge.
import { toBase64 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { bareFile } from '#people/pictures/bare-file.ts'
import { isTwetchUrl } from '#people/twetch/addresses.ts'
import { phone } from '#phone/phone.ts'
import { cleanText } from '../app-wallet/clean-text.ts'
import { isAppMethod, isYoursMethod } from '../app-wallet/methods.ts'
import { originatorOf } from '../app-wallet/permissions/originators.ts'
import { answerScript, type FrontPage, frontAddress, frontPage, isFront, pageIsHere } from './front-page.ts'

const LINE_MAX = 600
const YOURS = 'yours.'
const TITLE_MAX = 80

/** What the view can do for a page. */
export interface ViewControl {
  /** Asks the document in front who it is. */
  welcome(): void
  /** Called when the document in front has said who it is. */
  met(page: { title: string; isNew: boolean }): void
  close(): Promise<void>
  /** Whether the user sees the page. */
  isInSight(): boolean
}

type PageMethod = (args: unknown, page: FrontPage, view: ViewControl) => unknown

const isTown = (page: Pick<FrontPage, 'originator'>): boolean => page.originator === originatorOf(hosts.townGame)

function needTown(page: FrontPage): void {
  if (!isTown(page)) throw new Error('Only Brevhold speaks here.')
}

const OWN_METHODS = new Map<string, PageMethod>([
  ['quenrix.pickImage', pickImage],
  ['quenrix.say', say],
  [
    'quenrix.hush',
    async (_, page) => {
      needTown(page)
      await phone.speech.stop().catch(() => {})
      return true
    },
  ],
  [
    'quenrix.layer',
    (args, _, view) => {
      const url = pick(args, 'url')
      if (typeof url === 'string' && /^https:\/\//i.test(url) && isTwetchUrl(url))
        void view.close().then(() => announce('quenrix:twetch-layer', url))
      return true
    },
  ],
])

let picking = false
/**
 * How many times in a row the user may close the gallery without a choice. After that, no page can open it for a while.
 * Otherwise, a page could open it again and again, and the user could not leave.
 */
const CLOSED_MAX = 3
const CLOSED_MS = 10_000
let closed = { count: 0, at: 0 }

/**
 * Opens the gallery, but only one at a time, and never over the wallet's own screens: a picture chosen there would go
 * to the page.
 */
async function pickImage(_: unknown, _page: FrontPage, view: ViewControl) {
  if (picking || !view.isInSight()) throw new Error('The gallery opens only for the page in front, once at a time.')
  if (now() - closed.at >= CLOSED_MS) closed = { count: 0, at: 0 }
  if (closed.count >= CLOSED_MAX) throw new Error('The gallery was just closed. Try again in a moment.')
  picking = true
  const photo = await phone.photos.pick().finally(() => {
    picking = false
  })
  closed = photo ? { count: 0, at: 0 } : { count: closed.count + 1, at: now() }
  return photo && { base64: toBase64(bareFile(photo.bytes)), type: photo.type, name: `photo.${photo.format}` }
}

async function say(args: unknown, page: FrontPage): Promise<true> {
  needTown(page)
  const within = (name: string, least: number, most: number) => {
    const value = pick(args, name)
    return typeof value === 'number' && Number.isFinite(value) ? Math.min(most, Math.max(least, value)) : 1
  }
  const text = String(pick(args, 'text') ?? '').slice(0, LINE_MAX)
  const rate = within('rate', 0.5, 1.6)
  const pitch = within('pitch', 0.5, 1.6)
  const volume = within('volume', 0, 1)
  if (text.trim()) await phone.speech.say({ text, rate, pitch, volume })
  return true
}

/**
 * Handles a message from the view. Except for "quenrix.close", only the document in front gets an answer, and only
 * while it is in front.
 */
export async function handlePageMessage(message: unknown, view: ViewControl): Promise<void> {
  const id = pick(message, 'id')
  const method = pick(message, 'method')
  const secret = pick(message, 'secret')
  if (pick(message, 'quenrix') !== 1 || typeof id !== 'number' || typeof method !== 'string') return
  if (method === 'quenrix.here') {
    if (secret === undefined) return view.welcome()
    const page = pageIsHere(secret, pick(message, 'offered'))
    if (page) view.met({ ...page, title: cleanText(pick(message, 'title'), TITLE_MAX) })
    return
  }
  // The town game sends this message without the bridge, to close itself. On any other page, all scripts can read the
  // answer, so it must contain nothing private.
  if (method === 'quenrix.close') {
    if (originatorOf(frontAddress()) === originatorOf(hosts.townGame)) await view.close()
    else await phone.webView?.post({ quenrix: 1, id, result: true }).catch(() => {})
    return
  }
  const page = frontPage()
  if (!page || page.secret !== secret) return
  const answer = await callFor(page, method, pick(message, 'args'), view).then(
    (result) => ({ id, result }),
    (error) => ({ id, error: messageOf(error) }),
  )
  if (isFront(page)) await phone.webView?.run(answerScript(page, answer)).catch(() => {})
}

async function callFor(page: FrontPage, method: string, args: unknown, view: ViewControl): Promise<unknown> {
  const isThere = () => isFront(page)
  const own = OWN_METHODS.get(method)
  if (own) return own(args, page, view)
  if (method.startsWith(YOURS)) {
    const name = method.slice(YOURS.length)
    if (!isYoursMethod(name)) throw new Error(`Unknown Yours method "${cleanText(name, 60)}".`)
    return (await import('../app-wallet/calls.ts')).callYours(name, args, page.originator, isThere)
  }
  if (!isAppMethod(method)) throw new Error(`Unknown wallet method "${cleanText(method, 60)}".`)
  return (await import('../app-wallet/calls.ts')).callAppWallet(method, args, page.originator, isThere)
}
