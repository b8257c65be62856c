// Handles the events with which screens, notices and the phone open something on the desktop.
import { chainTitle, isOnChain, urlHost } from '#common/addresses/site-labels.ts'
import { later } from '#common/clock.ts'
import { type AppEvents, announce, listen } from '#common/events.ts'
import { takeWaitingApp } from '#common/open-app.ts'
import { readAs, words } from '#common/shape.ts'
import { tuckSite } from '#facade/browser/browser.ts'
import { openJoinLink } from '#people/sites/join-link.ts'
import type { DesktopOpener } from './opener.ts'
import { addressOf, appIn } from './typed-address.ts'
import { waitFor } from './waiting.ts'

const SITE = /^(?:site|ord):([0-9a-f]{64})[._](\d+)$/i
const NAME = /^(?:https?:\/\/)?[a-z0-9-]+\.vyk(?:\/|$)/i

/** Opens what an address leads to: a web page, an app, a site on chain or a chat. */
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

/** Opens what a name leads to. If the name leads nowhere or can't be looked up, tells the user. */
async function openName(opener: DesktopOpener, name: string): Promise<void> {
  const shown = urlHost(name)
  const found = await waitFor(shown, () => addressOf(name))
  if (found === undefined) return
  if (found === null)
    announce('quenrix:told', { tone: 'bad', text: `Nothing was found at ${shown}. Try again in a moment.` })
  else if (found.app !== undefined) opener.launchId(found.app)
  else openPlace(opener, found.address, chainTitle(found.address, found.name))
}

/**
 * Opens the web links that came from the phone, each in a tab. The last one stays in front, because the user is waiting
 * for it.
 */
function openLaunchLinks(opener: DesktopOpener): void {
  const links = window.__quenrixOpen ?? []
  window.__quenrixOpen = []
  for (const link of links) opener.openBrowserTab(link)
}

/** Handles the events that open something on the desktop, until the returned function is called. */
export function listenToOpenings(opener: DesktopOpener, onWallet: () => void): () => void {
  // "chat" is an older id of Varnok, the chat.
  const launch = (id: string, at?: string | null) =>
    void opener.launchId(id === 'chat' ? 'varnok' : id, at ?? undefined)
  /** Listens for an event that opens an app. `to` returns which app, and where in it. */
  const leads = <Name extends keyof AppEvents>(
    name: Name,
    to: (detail: AppEvents[Name]) => [id: string, at?: string],
  ) => listen(name, (detail) => launch(...to(detail)))
  const openNote: Readonly<Record<string, (go: Record<string, unknown>) => unknown>> = {
    varnok: ({ room }) => launch('varnok', readAs(words, room)),
    mail: ({ letter }) => launch('mail', readAs(words, letter)),
    wallet: ({ tab }) => (tab === 'receive' ? announce('quenrix:tab', tab) : onWallet()),
  }
  openLaunchLinks(opener)
  const stops = [
    later(0, () => {
      const asked = takeWaitingApp()
      if (asked) launch(asked.id, asked.at)
    }),
    listen('quenrix:open-url', () => openLaunchLinks(opener)),
    listen('quenrix:open', (asked) =>
      typeof asked === 'string' ? openAddress(opener, asked) : openAddress(opener, asked.url, asked.title),
    ),
    listen('quenrix:app-url', opener.pageMoved),
    listen('quenrix:app-closed', opener.pageClosed),
    listen('quenrix:note-open', ({ app, go }) => {
      // The user may have tapped a notification of the phone while a web page covers the app.
      void tuckSite()
      openNote[app]?.(go)
    }),
    leads('quenrix:open-app', ({ id, at }) => {
      takeWaitingApp()
      return [id, at]
    }),
    leads('quenrix:open-terminal', () => ['terminal']),
    leads('quenrix:open-listing', ({ txid }) => ['classifieds', txid.toLowerCase()]),
    leads('quenrix:market-open', ({ txid }) => ['market', txid]),
    leads('quenrix:coin-open', ({ token }) => ['coins', token]),
    leads('quenrix:velmora-focus', ({ height }) => ['map', String(height)]),
    leads('quenrix:dravo-write', ({ subject }) => ['encyclopedia', subject]),
    leads('quenrix:site-draft', (draft) => ['void', JSON.stringify(draft)]),
    leads('quenrix:zevizo', (target) => ['zevizo', JSON.stringify(target)]),
    leads('quenrix:sumaris-open', ({ at }) => ['sumaris', `#at=${at.replace(/[^a-z0-9/:%_-]/gi, '').slice(0, 200)}`]),
  ]
  return () => {
    // The wallet is locked now. A page that was opened while it was being locked must not cover the lock screen.
    void tuckSite()
    for (const stop of stops) stop()
  }
}
