// Opens what somebody asks for, such as a window, a tab of the browser window, a web page over the app, or the town
// game over the whole screen.
import type { AppEntry } from '#apps/app.ts'
import { appOfWindow } from '#apps/apps.ts'
import { chainTitle, isOnChain, urlHost } from '#common/addresses/site-labels.ts'
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { browserState, closeSite, tuckSite, untuckSite } from '#facade/browser/browser.ts'
import { onchainAppAddress } from '#people/sites/chain-apps.ts'
import { openJoinLink } from '#people/sites/join-link.ts'
import { shouldOfferTwetchLink } from '#people/twetch/offer.ts'
import { brevholdUrl, ombrickHomeUrl } from '#people/web-account/launch.ts'
import { listOmbrickCaches } from '#people/web-account/notes-caches.ts'
import { siblingLaunchPorts } from '#people/web-account/ports.ts'
import { addToHistory } from '#ui/browser/book.ts'
import { playUiSound } from '#ui/sounds/ui-sounds.ts'
import { closeChatBox, openChatBox } from '../chat/chat.ts'
import { homeNow, openFolder, openLauncher, showRecents } from '../home/home.ts'
import { browserWindow, withBrowser, withoutTab, withTab, withTabAt, withTabFields } from '../windows/browser-tabs.ts'
import { changeWindows, newId, windowsNow } from '../windows/open-windows.ts'
import { roomNow } from '../windows/room.ts'
import type { Opener } from '../windows/window.ts'
import { closed, opened, patched, raised } from '../windows/window-list.ts'
import { addressOf } from './typed-address.ts'
import { endWait, waitFor } from './waiting.ts'

interface OpenerPorts {
  /** Returns the entry of one of our apps, of a listed app, or of something that the user installed. */
  entryOf(id: string): AppEntry | undefined
  /** All apps that the desktop lists, and what the user installed. */
  apps(): readonly AppEntry[]
  /** Shows a web page over the app. If that fails, offers to open the page in a new tab. */
  onOpen(address: string): void
  onWallet(): void
  /** Brings the desktop into sight. */
  onShow(): void
}

export interface DesktopOpener extends Opener {
  apps(): readonly AppEntry[]
  /** Opens what was typed into a tab: a page in that tab, or an app. Returns false if the text leads nowhere. */
  openInTab(tabId: number, text: string, title?: string): Promise<boolean>
  /**
   * Opens the chat's site on chain, at a room if one is given. If no such site is found, opens the chat box instead.
   */
  openChatSite(room?: string): Promise<void>
  openNotesService(): void
  /** Shows a tab, and its web page over the app. */
  showTab(tabId: number): void
  /** Call this when the web page over the app reports its address. */
  pageMoved(address: string): void
  pageClosed(): void
  minimizeWindow(id: number): void
  closeTab(tabId: number): void
}

const SMALL_APP = 'tod:'

/** Whether there is a screen for windows of this kind. */
export const isWindow = (kind: string): boolean => kind === 'browser' || appOfWindow(kind)?.screen !== undefined

const identity = (): Promise<string | null> =>
  window.quenrix.wallet.identityAddress().then(
    ({ address }) => address,
    () => null,
  )

const tabOf = (tabId: number) => browserWindow(windowsNow())?.browser.tabs.find(({ id }) => id === tabId)

/** Where a tab is now, as a text that can be compared; undefined once the tab is closed. */
function placeIn(tabId: number): string | undefined {
  const tab = tabOf(tabId)
  return tab && JSON.stringify([tab.url, tab.current, tab.at])
}

export function createOpener(ports: OpenerPorts): DesktopOpener {
  let stopVisit = () => {}
  /** The id of the tab whose web page is open, on top of the app or hidden behind it; null if there is no such tab. */
  let pageOf: number | null = null

  const visit = (address: string, tabId: number | null) => {
    endWait()
    pageOf = tabId
    // Add the page to the history now. The phone's view would report its address later, but a browser would not. Leave
    // out a page without a tab: its address may contain a login.
    if (tabId !== null) addToHistory(address, urlHost(address))
    ports.onOpen(address)
  }

  /**
   * Makes sure that the user sees what was just opened, even if the phone was showing the open windows side by side.
   */
  const comeForward = () => {
    // On a phone, the chat would cover what was just opened.
    if (roomNow().phone) closeChatBox()
    if (homeNow().recents !== null) showRecents(null)
    showDesktop()
  }

  const showDesktop = () => {
    // A web page would cover the desktop, now or once it has loaded.
    void tuckSite()
    ports.onShow()
  }

  const openWindow: Opener['openWindow'] = (kind, title, at, { max } = {}) => {
    if (at && (kind === 'site' || kind === 'frame')) return isOnChain(at) ? openBrowserTab(at, title) : visit(at, null)
    if (!isWindow(kind)) return
    if (kind === 'browser') {
      const browser = browserWindow(windowsNow())
      return browser ? raiseWindow(browser.id) : openBrowserTab(null)
    }
    endWait()
    playUiSound('open')
    changeWindows((windows) => opened(windows, { kind, title, at, max }, newId(), roomNow()))
    comeForward()
  }

  const openBrowserTab: Opener['openBrowserTab'] = (url, title) => {
    if (url && (openJoinLink(url) || /^quenrix:/i.test(url))) return
    endWait()
    const name = title ?? (url ? urlHost(url) : 'New tab')
    const windowId = newId()
    const id = newId()
    changeWindows((windows) => withTab(windows, { id, url, title: name, icon: null }, windowId, roomNow()))
    if (!url || isOnChain(url)) return comeForward()
    // Let the tab appear before its web page is shown on top. If several tabs are opened together, only the last one's
    // page is shown.
    stopVisit()
    stopVisit = later(0, () => visit(url, id))
  }

  const raiseWindow: Opener['raiseWindow'] = (id) => {
    changeWindows((windows) => raised(windows, id))
    comeForward()
  }

  const openTownGame = async (name: string) => {
    const address = await waitFor(name, async () => brevholdUrl(await identity(), siblingLaunchPorts()))
    if (!address) return
    // The game takes the place of the tab's page.
    pageOf = null
    announce('quenrix:game', address)
  }

  const openNotesService = async () => {
    const address = await waitFor('Ombrick', async () => ombrickHomeUrl(await identity(), siblingLaunchPorts()))
    if (address) visit(address, null)
  }

  const openNotes = async ({ name }: AppEntry) => {
    const caches = isWindow('ombrick') ? await waitFor(name, listOmbrickCaches) : []
    if (caches?.length) openWindow('ombrick', name)
    else if (caches) await openNotesService()
  }

  const offerTwetch = async (entry: AppEntry) => {
    const isOffered = isWindow('twetchlink') ? await waitFor(entry.name, shouldOfferTwetchLink) : false
    if (isOffered) openWindow('twetchlink', entry.name, entry.id)
    else if (isOffered === false) launchEntry(entry, { asked: true })
  }

  const openSite = async ({ name, site = '', siteless, url }: AppEntry) => {
    const outpoint = await waitFor(name, () => onchainAppAddress(site))
    if (outpoint === null && siteless) return openWindow(siteless, name)
    if (outpoint !== undefined) openBrowserTab(outpoint ? `chain:${outpoint}` : (url ?? null), `⛓ ${name}`)
  }

  const openChatSite = async (room?: string) => {
    const outpoint = await waitFor('Varnok', () => onchainAppAddress('varnok'))
    // null means that no site was found; undefined, that the user opened something else in the meantime.
    if (outpoint === null) {
      openChatBox(room)
      showDesktop()
    }
    if (!outpoint) return
    closeChatBox()
    const address = `chain:${outpoint}`
    const browser = browserWindow(windowsNow())
    const tab = browser?.browser.tabs.find(({ url }) => url?.toLowerCase().split('#')[0] === address)
    if (!browser || !tab) return void openBrowserTab(room ? `${address}#/${room}` : address, '⛓ Varnok')
    changeWindows((windows) =>
      withBrowser(room ? withTabFields(windows, tab.id, { at: { place: `/${room}` } }) : windows, {
        shown: tab.id,
        panel: null,
      }),
    )
    raiseWindow(browser.id)
  }

  /** Apps that open in a different way from all others. */
  const OWN_WAYS: Readonly<Record<string, (entry: AppEntry, at?: string) => unknown>> = {
    launcher: () => openLauncher(''),
    wallet: () => {
      void tuckSite()
      ports.onWallet()
    },
    brevhold: ({ name }) => openTownGame(name),
    ombrick: openNotes,
    varnok: (_, room) => openChatSite(room),
  }

  const launchEntry: Opener['launchEntry'] = (entry, { asked = false, at } = {}) => {
    endWait()
    const { id, name, url, folder, site, twetchFirst, window: kind = id } = entry
    const own = OWN_WAYS[id]
    if (own) return void own(entry, at)
    if (folder && !isWindow(kind)) return openFolder(id)
    if (twetchFirst && !asked) return void offerTwetch(entry)
    if (site) return void openSite(entry)
    if (kind === 'chainsite') return url ? openBrowserTab(url, `⛓ ${name}`) : undefined
    if (entry.group === 'site') return url ? openWindow('site', name, url, { max: true }) : undefined
    openWindow(kind, name, at ?? url)
  }

  const launchId: Opener['launchId'] = (id, at) => {
    const entry = ports.entryOf(id)
    if (entry) launchEntry(entry, { at })
    // The user has not installed this small app. The Den, where small apps are found, offers it if somebody has
    // published it.
    else if (id.startsWith(SMALL_APP)) openWindow('den', 'Den', id.slice(SMALL_APP.length))
    else return false
    return true
  }

  return {
    apps: ports.apps,
    launchEntry,
    launchId,
    openWindow,
    openBrowserTab,
    openNotesService: () => void openNotesService(),
    raiseWindow,
    closeWindow: (id) => {
      playUiSound('close')
      changeWindows((windows) => closed(windows, id))
    },
    minimizeWindow: (id) => changeWindows((windows) => patched(windows, id, { min: true })),
    closeTab: (tabId) => {
      changeWindows((windows) => withoutTab(windows, tabId))
      if (pageOf !== tabId) return
      pageOf = null
      void closeSite()
    },
    showTab: (tabId) => {
      changeWindows((windows) => withBrowser(windows, { shown: tabId, panel: null }))
      // Opening the page again would lose what the user has typed there.
      if (pageOf === tabId && browserState().tucked) return void untuckSite()
      const tab = tabOf(tabId)
      const place = tab?.current ?? tab?.url
      if (place && !isOnChain(place)) visit(place, tabId)
    },
    pageMoved: (address) => {
      addToHistory(address, urlHost(address))
      const moved = { current: address, title: urlHost(address) }
      if (pageOf !== null) changeWindows((windows) => withTabFields(windows, pageOf ?? 0, moved))
    },
    pageClosed: () => {
      const { tabs = [] } = browserWindow(windowsNow())?.browser ?? {}
      // The user has closed one of several pages, so let them choose the next one.
      if (pageOf !== null && tabs.length > 1) changeWindows((windows) => withBrowser(windows, { panel: 'switcher' }))
      pageOf = null
    },

    openInTab: async (tabId, text, named) => {
      const before = placeIn(tabId)
      if (openJoinLink(text)) return true
      const found = await addressOf(text)
      // Do nothing if the tab has changed in the meantime: the user may have closed it, or gone elsewhere in it.
      if (placeIn(tabId) !== before) return true
      if (!found) return false
      if (found.app !== undefined) return launchId(found.app)
      if (openJoinLink(found.address)) return true
      const { address, name } = found
      const title = named ?? (isOnChain(address) ? chainTitle(address, name) : (name ?? urlHost(address)))
      changeWindows((windows) => withTabAt(windows, { id: tabId, url: address, title, icon: null }))
      if (!isOnChain(address)) visit(address, tabId)
      return true
    },

    openChatSite,
  }
}
