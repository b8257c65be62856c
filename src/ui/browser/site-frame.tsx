import { useEffect, useState } from 'react'
import { type BrowserState, listen } from '#common/events.ts'
import {
  askWhereToGo,
  browserState,
  closeSite,
  goBack,
  goForward,
  reloadSite,
  untuckSite,
} from '#facade/browser/browser.ts'
import styles from './site-frame.module.css'

function useBrowser(): BrowserState {
  const [state, setState] = useState(browserState)
  useEffect(() => listen('quenrix:browser', setState), [])
  return state
}

/** What the app draws around the view of a web page: the bar above it, and the way back to a page that waits behind the app. */
export function SiteFrame({ identity }: { identity: string | null }) {
  const { open, tucked, url } = useBrowser()
  if (!open) return null
  return tucked ? <TuckedSitePill url={url} /> : <SiteBar url={url} identity={identity} />
}

const hostOf = (url: string): string =>
  URL.canParse(url) ? new URL(url).host.replace(/^www\./, '') || url : url || 'the site'

/** The host, then the path unless it is "/", then the query. An unprotected page says so. */
export function shownAddress(url: string): string {
  if (!URL.canParse(url)) return url
  const { protocol, pathname, search } = new URL(url)
  const start = protocol === 'http:' ? 'Not secure: ' : ''
  return `${start}${hostOf(url)}${pathname === '/' ? '' : pathname}${search}`
}

function SiteBar({ url, identity }: { url: string; identity: string | null }) {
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
        <button type="button" aria-label="Reload" onClick={reloadSite}>
          ↻
        </button>
        <button
          type="button"
          title="Go somewhere else: an address or a search"
          className={styles.address}
          onClick={() => void askWhereToGo()}
        >
          {shownAddress(url)}
        </button>
      </div>
      <small>{identity ? `CONNECTED AS ${identity.toUpperCase()}` : 'WALLET CONNECTED'}</small>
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
