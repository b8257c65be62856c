// Shows web pages in the phone's own view, which lies over the app. The pages may ask the wallet for things.
import { addressOrSearch } from '#common/addresses/address-or-search.ts'
import { voidAddressIn } from '#common/addresses/void-address.ts'
import { now, pause } from '#common/clock.ts'
import { announce, type BrowserState, listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { withoutPhrases } from '#common/texts/without-phrases.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import { openJoinLink } from '#people/sites/join-link.ts'
import { openTab } from '#phone/open-tab.ts'
import { phone } from '#phone/phone.ts'
import type { WebPage, WebView } from '#phone/plugins/web-view.ts'
import { setPermissionPrompt } from '../app-wallet/permissions/asker.ts'
import { originatorOf } from '../app-wallet/permissions/originators.ts'
import { permissionPrompt } from '../app-wallet/permissions/prompt.ts'
import { pageClosed, pageNavigated, pageOpened } from '../page-front.ts'
import { forgetPages, frontAddress, frontPage, isFront, moveTo, welcomeScript, withoutLogin } from './front-page.ts'
import { bottomInset, themeColor, topInset } from './layout.ts'
import { handlePageMessage, type ViewControl } from './page-calls.ts'
import { noteSite } from './recent-sites.ts'

export { originatorOf }

const MOBILE =
  'Mozilla/5.0 (Linux; Android 13; Mobile) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Mobile Safari/537.36 Quenrix'

const FINGER_RESTS_MS = 500

const CLOSED: BrowserState = { open: false, tucked: false, url: '', title: '', loading: false }
let state = CLOSED
/** The id of the view that shows the page, once it is known. */
let view: string | null = null
/** Whether the page fills the whole screen. Then there is no bar that names the page and can close it. */
let hidesBar = false
/** Views that were given up: they may still send events. */
const left = new Set<string>()

export const browserState = (): BrowserState => ({ ...state })

function change(news: Partial<BrowserState>): void {
  state = { ...state, ...news }
  announce('quenrix:browser', browserState())
}

const bridgeText = async (): Promise<string> => (await import('./page-bridge/page-bridge.ts?script')).default

/** Opens a web page over the app. In a browser, opens it in a tab, without the wallet. */
export async function openSite(address: string): Promise<void> {
  const url = /^https?:\/\//i.test(address) ? address : `https://${address}`
  noteSite(withoutLogin(url))
  if (!phone.webView) return openTab(url)
  const userAgent = navigator.userAgent.includes('Mobile') ? navigator.userAgent : MOBILE
  await show(phone.webView, { url, above: topInset(), below: bottomInset(), userAgent })
}

const isOfTown = (address: string): boolean => address.startsWith(`${hosts.townGame}/`)

/** Whether the page was written by a script, and has no address at a site. Those of the town game itself are fine. */
const isWrittenByScript = (address: string): boolean =>
  /^data:/i.test(address) || (/^blob:/i.test(address) && !isOfTown(address.slice('blob:'.length)))

/** Opens a page of the town game over the whole screen. Any other address goes to `openSite`. */
export async function openBrevhold(address: string): Promise<void> {
  if (!isOfTown(address)) return openSite(address)
  if (!phone.webView) return openTab(address)
  const userAgent = navigator.userAgent.includes('Mobile') ? `${navigator.userAgent} Quenrix` : MOBILE
  await show(phone.webView, { url: address, userAgent })
}

interface Opening {
  url: string
  at: number
  /** Whether the user went back to the app before the page began to load. */
  isLeft: boolean
  /** Resolves once the page shows, or once it is given up. */
  done: Promise<void>
  giveUp(): void
}

/**
 * The page that is being opened. It only shows once it has loaded, but its bar is there from the start. The user may
 * close the page or open another one before it shows.
 */
let opening: Opening | null = null
const TAPPED_TWICE_MS = 1_000

function show(webView: WebView, page: Omit<WebPage, 'bar' | 'script'>): Promise<void> {
  if (opening?.url === page.url && now() - opening.at < TAPPED_TWICE_MS) return opening.done
  giveUpOpening()
  const own: Opening = { url: page.url, at: now(), isLeft: false, done: Promise.resolve(), giveUp: () => {} }
  // The phone never answers for a view that was closed before it had loaded.
  const givenUp = new Promise<void>((resolve) => {
    own.giveUp = resolve
  })
  opening = own
  own.done = Promise.race([open(webView, page, () => opening === own), givenUp])
  return own.done
}

function giveUpOpening(): void {
  opening?.giveUp()
  opening = null
}

async function open(webView: WebView, page: Omit<WebPage, 'bar' | 'script'>, isWanted: () => boolean): Promise<void> {
  const script = await bridgeText()
  if (!isWanted()) return
  wire(webView)
  await closeView()
  if (!isWanted()) return
  moveTo(page.url)
  hidesBar = page.above === undefined
  pageOpened()
  change({ open: true, url: frontAddress(), loading: true })
  if (opening?.isLeft) void tuckSite()
  const color = themeColor('--raised', '#221a30')
  const textColor = themeColor('--bone', '#ebe5f4')
  try {
    const made = await webView.open({ ...page, bar: { kind: 'blank', color, textColor }, script })
    if (!isWanted()) {
      // In the meantime, the user has closed this page or opened another one. Close this one: it would cover the app,
      // and no button would close it.
      left.add(made)
      if (view === made) {
        view = null
        if (opening) moveTo(opening.url)
      }
      await webView.close(made).catch(() => {})
      return
    }
    if (view !== null && view !== made) {
      // The events so far came from an earlier page, which was given up before its id was known.
      leaveView()
      moveTo(page.url)
    }
    view = made
    if (!frontPage()) void welcome()
  } catch (error) {
    if (!isWanted()) return
    opening = null
    // Android would still show the view, with an error message of its own.
    const closing = closeView()
    change(CLOSED)
    await closing
    throw error
  }
  opening = null
  change({ url: frontAddress() })
  announce('quenrix:app-url', frontAddress())
}

/** Whether the user sees the page. A page that is behind the app or has not appeared yet is not seen. */
const isInSight = (): boolean => state.open && !state.tucked && !opening

let isWired = false

const control: ViewControl = {
  welcome() {
    const offer = welcomeScript()
    if (offer) phone.webView?.run(offer).catch(() => {})
  },
  met({ title, isNew }) {
    // If only the address changed within the same document, nothing is loading.
    change({ title, ...(!isNew && { loading: false }) })
  },
  close: closeSite,
  isInSight,
}

/** Listens to the view's events. Only the first call does anything. */
function wire(webView: WebView): void {
  if (isWired) return
  isWired = true
  setPermissionPrompt(askForPageInFront)
  const isOurs = (from?: string) =>
    state.open && (from === undefined || (view === null ? !left.has(from) : from === view))
  webView.listen({
    address(url, from) {
      if (!isOurs(from)) return
      view ??= from ?? null
      // Close the page if it leads to a room in the chat, which the app opens itself. Also close a page that a script
      // has written (data:, blob:): it must not fill the screen without a bar, and a bar would have no name for it.
      if (openJoinLink(url) || (hidesBar && isWrittenByScript(url))) {
        void closeSite()
        return
      }
      // The town game fills the screen without a bar. Open other sites with the bar: without it, they could pass for
      // the wallet, and nothing would close them.
      if (hidesBar && originatorOf(url) && !isOfTown(url)) {
        const isHidden = state.tucked
        openSite(url).catch(() => {})
        // The user may have locked the wallet before that site answered.
        if (isHidden) void tuckSite()
        return
      }
      pageNavigated()
      moveTo(url)
      void welcome()
      // Drop the title of another site's page: it must not appear next to this address.
      change({ url: frontAddress(), loading: true, ...(!frontPage() && { title: '' }) })
      // Until the page shows, this event may still come from an earlier page, and would change the wrong tab.
      if (!opening) announce('quenrix:app-url', frontAddress())
    },
    loaded(from) {
      if (!isOurs(from)) return
      change({ loading: false })
      void welcome()
      // An iPhone shows the page once it has loaded, even if it was hidden before.
      if (state.tucked) webView.hide().catch(() => {})
    },
    closed(from) {
      if (!isOurs(from)) return
      giveUpOpening()
      forgetView()
      tellClosed()
    },
    search: () => void askWhereToGo(),
    message(detail, from) {
      if (isOurs(from)) void handlePageMessage(detail, control)
    },
  })
  listen('quenrix:yours-event', (yoursEvent) => {
    if (state.open) webView.post({ quenrix: 1, yoursEvent }).catch(() => {})
  })
  // A press on one of the shell's own bars leads back to the app. The page keeps running behind it.
  const tuck = ({ target }: Event) => {
    if (target instanceof Element && target.closest('.phone-bar, .m-nav')) void tuckSite()
  }
  document.addEventListener('click', tuck, true)
  // The page must not cover the lock screen, where it would have no bar.
  listen('quenrix:locking', () => void tuckSite())
}

/**
 * Asks the document in front to say who it is. Also runs the bridge script, because some views can't run it before the
 * page's own scripts.
 */
async function welcome(): Promise<void> {
  const offer = welcomeScript()
  if (offer) await phone.webView?.run(`${await bridgeText()}\n;${offer}`).catch(() => {})
}

/**
 * Asks the user. A yes only counts while the page that asked is in front. A page that was loaded again counts as
 * another page: it could not learn of its payment, and would ask for it a second time.
 */
async function askForPageInFront(request: PermissionRequest, isThere: () => boolean) {
  await inSight()
  const page = frontPage()
  const isInFront = () => isThere() && page?.originator === request.originator && isFront(page)
  if (isInFront()) await restFingers()
  const answer = isInFront() ? await permissionPrompt(request, isInFront) : null
  return answer?.approved && !isInFront() ? null : answer
}

/**
 * Hides the page for a moment before the question. Otherwise, a page that makes people tap fast could make them tap
 * "Allow", too.
 */
async function restFingers(): Promise<void> {
  await phone.webView?.hide().catch(() => {})
  await pause(FINGER_RESTS_MS)
  if (isInSight()) await phone.webView?.show().catch(() => {})
}

/**
 * Resolves once the user sees the page, or once it is closed. A question that appeared over the wallet's own screens
 * would seem to come from the wallet.
 */
const inSight = () =>
  new Promise<void>((resolve) => {
    if (isInSight()) return resolve()
    const stop = listen('quenrix:browser', ({ open }) => {
      if (open && !isInSight()) return
      stop()
      resolve()
    })
  })

function leaveView(): void {
  if (view !== null) left.add(view)
  view = null
}

function forgetView(): void {
  state = CLOSED
  leaveView()
  forgetPages()
  pageClosed()
}

function tellClosed(): void {
  change(CLOSED)
  announce('quenrix:app-closed')
}

export async function closeSite(): Promise<void> {
  if (!state.open && !opening) return
  giveUpOpening()
  const closing = closeView()
  tellClosed()
  await closing
}

/** Closes the view. Callers decide whether to call `tellClosed`: another page may be about to take its place. */
async function closeView(): Promise<void> {
  if (!state.open) return
  const closing = phone.webView?.close()
  forgetView()
  await closing?.catch(() => {})
}

/** Hides the page behind the app, where it keeps running. A page that has not begun to load yet will be hidden, too. */
export async function tuckSite(): Promise<void> {
  if (opening) opening.isLeft = true
  if (!state.open || state.tucked) return
  change({ tucked: true })
  await phone.webView?.hide().catch(() => {})
  announce('quenrix:front', true)
}

export async function untuckSite(): Promise<void> {
  if (!state.open || !state.tucked) return
  change({ tucked: false })
  await phone.webView?.show().catch(() => {})
  announce('quenrix:front', false)
}

/** Asks the user for an address or for words to search for, and goes there. */
export async function askWhereToGo(): Promise<void> {
  const typed = await phone.dialogs
    .ask({
      title: 'Go to',
      message: 'An address, or words to search for',
      yes: 'Go',
      no: 'Cancel',
      placeholder: 'example.com, or what to search for',
      text: frontAddress(),
    })
    .catch(() => null)
  // A search engine must not see a recovery phrase.
  const text = typed && withoutPhrases(typed).trim()
  if (!text) return
  const site = voidAddressIn(text)
  if (site) {
    await tuckSite()
    return announce('quenrix:open', site)
  }
  const address = addressOrSearch(text)
  if (opening) return openSite(address).catch(() => {})
  await (address === frontAddress() ? phone.webView?.reload() : phone.webView?.goTo(address))?.catch(() => {})
}

export const reloadSite = (): void => void phone.webView?.reload().catch(() => {})
/** Stops loading the page. Closes a page that has not appeared yet: there is nothing to see of it. */
export const stopSite = (): void => void (opening ? closeSite() : phone.webView?.run('window.stop()').catch(() => {}))
export const goBack = (): void => void phone.webView?.run('history.back()').catch(() => {})
export const goForward = (): void => void phone.webView?.run('history.forward()').catch(() => {})
