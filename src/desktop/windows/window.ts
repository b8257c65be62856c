// What windows are, and what every part of the desktop can do with them.
import type { AppEntry } from '#apps/app.ts'
import type { At } from '#common/open-app.ts'

export interface DesktopWindow {
  /** Counts up for the life of the page; never reused. */
  readonly id: number
  /** Which screen the window shows: that of an app (`appOfWindow`), or one that the desktop draws itself. */
  readonly kind: string
  readonly title: string
  /**
   * What the window should show, such as a small app's name or a listing's txid. This may change while the window is
   * open.
   */
  readonly at?: At
  /** Place and size inside the working area, in pixels. */
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly min: boolean
  readonly max: boolean
  /** The higher, the further in front. */
  readonly z: number
  /** Only the browser window has these. */
  readonly browser?: BrowserTabs
}

export interface BrowserTabs {
  readonly tabs: readonly BrowserTab[]
  /** The id of the tab that is shown. */
  readonly shown: number
  readonly panel: 'switcher' | 'menu' | 'info' | null
}

export interface BrowserTab {
  readonly id: number
  /** The address that was opened; null for a new tab, which shows the start page. */
  readonly url: string | null
  readonly title: string
  /** The address that the web page last reported. It may have gone on from `url`. */
  readonly current?: string
  /** Where in the open page the user wants to go. */
  readonly at?: At
  readonly icon: string | null
}

/** The functions with which all parts of the desktop open things. */
export interface Opener {
  /** Opens an app, a folder or a site. With `asked`, does not offer to link a Twetch account first. */
  launchEntry(entry: AppEntry, options?: { asked?: boolean; at?: string }): void
  /**
   * Opens the app, folder or site with this id, at a place in it if one is given. A small app that is not installed is
   * looked for in the Den. Returns false if nothing has that id.
   */
  launchId(id: string, at?: string): boolean
  openWindow(kind: string, title: string, at?: string, options?: { max?: boolean }): void
  /** Without an address, the new tab shows the start page. */
  openBrowserTab(url: string | null, title?: string): void
  closeWindow(id: number): void
  raiseWindow(id: number): void
}
