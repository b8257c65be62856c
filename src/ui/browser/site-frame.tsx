/*
 * Draws the app's own controls around an open web page. `SiteFrame` follows the browser state that
 * is announced as an event and shows nothing, a bar or a small button, depending on `open` and
 * `tucked`. The bar also reads the wallet's grants for the page's originator and puts them into
 * words with `appRows`. Its buttons only call the browser facade; what they change comes back
 * through the announced state.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { urlHost } from '#common/addresses/site-labels.ts'
import { type BrowserState, listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import {
  askWhereToGo,
  browserState,
  closeSite,
  goBack,
  goForward,
  originatorOf,
  reloadSite,
  stopSite,
  untuckSite,
} from '#facade/browser/browser.ts'
import { useBackKey } from '../page/use-back-key.ts'
import { useRead } from '../use-read.ts'
import { appRows } from './app-rows.ts'
import styles from './site-frame.module.css'

/**
 * Starts from the state at the first render, then takes over each state that is announced.
 * `listen` returns the function that ends the subscription, which React calls on unmount.
 */
function useBrowser(): BrowserState {
  const [state, setState] = useState(browserState)
  useEffect(() => listen('quenrix:browser', setState), [])
  return state
}

/** Draws the bar above an open web page or, while the page waits behind the app, the button that leads back to it. */
export function SiteFrame({ identity }: { identity: string | null }) {
  const site = useBrowser()
  if (!site.open) return null
  return site.tucked ? <TuckedSitePill url={site.url} /> : <SiteBar site={site} identity={identity} />
}

/**
 * The fallback keeps the labels readable when no host can be read from the address.
 */
const hostOf = (url: string): string => urlHost(url) || 'the site'

/** Shows a web address as its host, its path (unless that is "/") and its query. */
function ShownAddress({ url }: { url: string }) {
  // `new URL` throws on text that it can't parse, so such text is shown as it is. For a parsed
  // address the part after "#" is left out.
  if (!URL.canParse(url)) return url
  const { pathname, search } = new URL(url)
  return (
    <>
      <span className={styles.host}>
        <bdi>{hostOf(url)}</bdi>
      </span>
      <span className={styles.path}>
        {pathname === '/' ? '' : pathname}
        {search}
      </span>
    </>
  )
}

/** What the open site may do, in words. Null for our own sites, and while the permissions are not known. */
function useRights(url: string): string | null {
  // The name is what grants are matched against. It depends on more than the host: a page over
  // plain http doesn't get the rights of the https page on the same host.
  const name = originatorOf(url)
  const read = useRead(name && hosts.own.includes(name) ? null : name, async (site) => {
    const { grants } = await window.quenrix.brc100.status()
    const [row] = appRows(grants.filter(({ originator }) => originator === site))
    // An empty text means that the grants were read and hold nothing for this site. It must differ
    // from undefined, which means that they are not known yet.
    return row?.details ?? ''
  })
  // The effect below subscribes once, with no dependencies. The effect event lets that one
  // subscription call the newest `again`, so a wallet call refreshes the rights of the site now
  // shown, not of the one at mount.
  const again = useEffectEvent(read.again)
  useEffect(() => window.quenrix.brc100.onCall(() => again()), [])
  if (read.data === undefined) return null
  // `+` binds tighter than `||`, so the fallback applies to the whole text: "Sees your…" becomes
  // "sees your…", and an empty text becomes "nothing allowed".
  return read.data.charAt(0).toLowerCase() + read.data.slice(1) || 'nothing allowed'
}

/**
 * A title that is empty, equals the address or looks like a web address would only repeat what the
 * bar already shows.
 */
const isName = (title: string, url: string) => title !== '' && title !== url && !/^https?:/i.test(title)

function SiteBar({ site: { url, title, loading }, identity }: { site: BrowserState; identity: string | null }) {
  const rights = useRights(url)
  // Once the page shows, the phone gives the key to the page.
  useBackKey(true, () => void closeSite())
  return (
    <section aria-label="The open site" className={styles.bar}>
      <div className={styles.buttons}>
        <button type="button" aria-label="Close this site, back to Quenrix" onClick={() => void closeSite()}>
          ✕
        </button>
        <button type="button" aria-label="Back" onClick={goBack}>
          ◂
        </button>
        <button type="button" aria-label="Forward" onClick={goForward}>
          ▸
        </button>
        <button type="button" aria-label={loading ? 'Stop' : 'Reload'} onClick={loading ? stopSite : reloadSite}>
          {loading ? '■' : '↻'}
        </button>
        <button
          type="button"
          title="Go somewhere else: an address or a search"
          className={styles.address}
          onClick={() => void askWhereToGo()}
        >
          <ShownAddress url={url} />
        </button>
      </div>
      <small>
        {url.startsWith('http:') && <em>NOT SECURE · </em>}
        {identity ? `CONNECTED AS ${identity.toUpperCase()}` : 'WALLET CONNECTED'}
        {rights && ` · ${rights}`}
        {isName(title, url) && ` · ${title}`}
      </small>
      {loading && <div className={styles.loading} />}
    </section>
  )
}

function TuckedSitePill({ url }: { url: string }) {
  const host = hostOf(url)
  return (
    <section aria-label="A site you have open" className={styles.pill}>
      <button type="button" title={`Back to ${host}`} onClick={() => void untuckSite()}>
        <b>{host}</b>
        <small>Back to it</small>
      </button>
      <button type="button" aria-label={`Close ${host}`} title="Close it" onClick={() => void closeSite()}>
        ✕
      </button>
    </section>
  )
}
