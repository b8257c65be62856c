// The window events by which screens, notes and the phone open something on the desktop.
import { appOfId } from '#apps/apps.ts'
import { chainTitle, isOnChain, urlHost } from '#common/addresses/site-labels.ts'
import { later } from '#common/clock.ts'
import { announce, listen } from '#common/events.ts'
import { showListing } from '#common/pending-listing.ts'
import { openJoinLink } from '#people/sites/join-link.ts'
import type { DesktopOpener } from './opener.ts'
import { addressOf, appIn } from './typed-address.ts'
import { waitFor } from './waiting.ts'

declare global {
  interface Window {
    // What a screen shall show when it opens; the event that follows tells one that is open already.
    __quenrixDravoEdit?: string
    __quenrixSiteDraft?: Record<string, unknown>
    __quenrixMarketOpen?: string
    /** The id of an app to open as soon as there is a desktop. */
    __quenrixOpenApp?: string
  }
}

const SITE = /^(?:site|ord):([0-9a-f]{64})[._](\d+)$/i
const NAME = /^(?:https?:\/\/)?[a-z0-9-]+\.vyk(?:\/|$)/i
const TXID = /^[0-9a-f]{64}$/

/** A page, or a site on chain by any of its names. */
function openAddress(opener: DesktopOpener, asked: string, title?: string): void {
  const address = asked.trim()
  if (!address || openJoinLink(address)) return
  const app = appIn(address)
  if (app) return void opener.launchId(app)
  if (NAME.test(address)) return void openName(opener, address)
  const [, txid, vout] = SITE.exec(address) ?? []
  openPlace(opener, txid ? `chain:${txid.toLowerCase()}_${vout}` : address, title)
}

function openPlace(opener: DesktopOpener, place: string, title?: string): void {
  if (isOnChain(place)) opener.openBrowserTab(place, title ?? chainTitle(place))
  else opener.openWindow('site', urlHost(place), place, { max: true })
}

/** A name leads where its owner points it; one that leads nowhere is left to the web. */
async function openName(opener: DesktopOpener, name: string): Promise<void> {
  const found = await waitFor(urlHost(name), () => addressOf(name))
  if (found === undefined) return
  if (found?.app !== undefined) opener.launchId(found.app)
  else openPlace(opener, found?.address ?? name, found ? chainTitle(found.address, found.name) : undefined)
}

/** The links that the phone opened the app with: each gets a tab, and the last one is what the user waits for. */
function openLaunchLinks(opener: DesktopOpener): void {
  const links = window.__quenrixOpen ?? []
  window.__quenrixOpen = []
  for (const link of links) opener.openBrowserTab(link)
}

/** The app that somebody asked for before there was a desktop. Returns what calls it off. */
const openFirstApp = (opener: DesktopOpener): (() => void) =>
  later(0, () => {
    const id = window.__quenrixOpenApp
    delete window.__quenrixOpenApp
    if (id === 'terminal') openTerminal(opener)
    else if (id) opener.launchId(id)
  })

/** A prompt and nothing else. */
const openTerminal = (opener: DesktopOpener) => opener.openWindow('terminal', 'Terminal', undefined, { max: true })

/** Opens what is asked for until the returned function is called. */
export function listenToOpenings(opener: DesktopOpener, onWallet: () => void): () => void {
  const openApp = (id: string) => opener.openWindow(id, appOfId(id)?.name ?? id)
  const openNote: Readonly<Record<string, (go: Record<string, unknown>) => unknown>> = {
    varnok: ({ room }) => opener.openChatSite(typeof room === 'string' ? room : undefined),
    mail: () => openApp('mail'),
    wallet: ({ tab }) => (tab === 'receive' ? announce('quenrix:tab', tab) : onWallet()),
  }
  openLaunchLinks(opener)
  const stops = [
    openFirstApp(opener),
    listen('quenrix:open-url', () => openLaunchLinks(opener)),
    listen('quenrix:open', (asked) =>
      typeof asked === 'string' ? openAddress(opener, asked) : openAddress(opener, asked.url, asked.title),
    ),
    listen('quenrix:app-url', opener.pageMoved),
    listen('quenrix:app-closed', opener.pageClosed),
    listen('quenrix:open-app', ({ id }) => {
      delete window.__quenrixOpenApp
      opener.launchId(id === 'chat' ? 'varnok' : id)
    }),
    listen('quenrix:open-terminal', () => openTerminal(opener)),
    listen('quenrix:note-open', ({ app, go }) => void openNote[app]?.(go)),
    listen('quenrix:open-listing', ({ txid }) => {
      if (!txid) return
      showListing(txid)
      opener.openWindow('dwelm', 'Dwelm List')
    }),
    listen('quenrix:dravo-write', ({ subject }) => {
      window.__quenrixDravoEdit = subject
      openApp('dravo')
      announce('quenrix:dravo-edit', { subject })
    }),
    listen('quenrix:site-draft', (draft) => {
      window.__quenrixSiteDraft = draft
      opener.openWindow('voidpub', 'Sites')
      announce('quenrix:site-draft-ready')
    }),
    listen('quenrix:market-open', ({ txid }) => {
      if (!TXID.test(txid)) return
      window.__quenrixMarketOpen = txid
      openApp('market')
      announce('quenrix:market-show', { txid })
    }),
    listen('quenrix:sumaris-open', ({ at }) => {
      const place = at.replace(/[^a-z0-9/:%_-]/gi, '').slice(0, 200)
      opener.openWindow('sumaris', 'Sumaris', `#at=${place}`)
    }),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
