// The tabs of the browser window. Functions that open, change or close them return the next list of windows.
import type { BrowserTab, BrowserTabs, DesktopWindow } from './window.ts'
import { type Area, browserPlace, closed, nextZ, patched, raised, type Windows } from './window-list.ts'

export const browserWindow = (windows: Windows): (DesktopWindow & { browser: BrowserTabs }) | undefined =>
  windows.find((one): one is DesktopWindow & { browser: BrowserTabs } => one.browser !== undefined)

export const shownTab = ({ tabs, shown }: BrowserTabs): BrowserTab | undefined => tabs.find(({ id }) => id === shown)

/** Shows a new tab in the browser window, and makes that window if there is none. */
export function withTab(windows: Windows, tab: BrowserTab, windowId: number, area: Area): Windows {
  const open = browserWindow(windows)
  const browser: BrowserTabs = { tabs: [...(open?.browser.tabs ?? []), tab], shown: tab.id, panel: null }
  if (open) return raised(windows, open.id, { browser })
  const place = { ...browserPlace(area), min: false, z: nextZ(windows) }
  return [...windows, { id: windowId, kind: 'browser', title: 'Browser', ...place, browser }]
}

const changed = (windows: Windows, change: (browser: BrowserTabs) => Partial<BrowserTabs>): Windows => {
  const open = browserWindow(windows)
  return open ? patched(windows, open.id, { browser: { ...open.browser, ...change(open.browser) } }) : windows
}

/** Changes the browser window, for instance to show another tab or to open a panel. */
export const withBrowser = (windows: Windows, fields: Partial<BrowserTabs>): Windows => changed(windows, () => fields)

export const withTabFields = (windows: Windows, tabId: number, fields: Partial<BrowserTab>): Windows =>
  changed(windows, ({ tabs }) => ({ tabs: tabs.map((tab) => (tab.id === tabId ? { ...tab, ...fields } : tab)) }))

/** Replaces a tab by one with the same id, which shows another page. */
export const withTabAt = (windows: Windows, tab: BrowserTab): Windows =>
  changed(windows, ({ tabs }) => ({ tabs: tabs.map((one) => (one.id === tab.id ? tab : one)) }))

/**
 * Closes a tab. If that tab was shown, shows the tab after it, or else the one before it. If no tab is left, closes the
 * browser window.
 */
export function withoutTab(windows: Windows, tabId: number): Windows {
  const open = browserWindow(windows)
  if (!open) return windows
  const { tabs, shown } = open.browser
  const at = tabs.findIndex(({ id }) => id === tabId)
  const left = tabs.filter(({ id }) => id !== tabId)
  const next = left[at] ?? left.at(-1)
  if (!next) return closed(windows, open.id)
  return withBrowser(windows, { tabs: left, shown: shown === tabId ? next.id : shown })
}
