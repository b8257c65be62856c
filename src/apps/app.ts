// What a row of apps.ts says about an app. The launcher, the search, the windows, the background work and the test of
// all apps read these rows.

import { type ComponentType, createElement, type ReactElement } from 'react'
import type { At } from '#common/open-app.ts'
import type { AppListing } from '#people/sites/app-listings.ts'
import { Page } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { LateRequest, Question } from '#ui/strangers/requests/request.ts'

/** What the desktop needs to show and open an app. Apps that are found on the network get such an entry, too. */
export interface AppEntry {
  /** Never change this: it is stored in people's home layouts. */
  id: string
  /** Shown under the icon and in the window's title, and found by the search. */
  name: string
  /** A character, such as an emoji; or "img:" and the address of a picture. */
  glyph: string
  /** One line that says what the app is for: lower case, no full stop. */
  note: string
  /** Other words that people may search for, in lower case. */
  words?: string
  /** A `site` opens as a web page, and a mark on its icon says so. */
  group: 'app' | 'site'
  /** The kind of window that the app opens; if not set, the kind is the app's id. */
  window?: string
  /**
   * The web address, or "chain:" and an outpoint, that opens instead of a screen. For an installed small app, its name.
   */
  url?: string
  /** The ids of the apps inside, if this is a folder. */
  folder?: readonly string[]
  /** Set if the app opens one of the network's own sites on chain: the name of that site. */
  site?: string
  /** The kind of window that opens if no such site is found. */
  siteless?: string
  /**
   * Why users should link their Twetch account first. Shown when they open the app without a linked account, unless
   * they went on without linking one in the last 24 hours.
   */
  twetchFirst?: string
}

export interface App extends AppEntry {
  /** The screen in the app's window; missing for apps that open something else, such as an address. */
  screen?: AppScreen
  /** Set for apps that get no icon from their row in apps.ts. Other parts of Quenrix open their windows. */
  unlisted?: true
  /**
   * Work that goes on from unlock to lock, even while the app's window is closed. The module's default export starts it
   * and returns a function that ends it.
   */
  whileOpen?: () => Promise<{ default: (hasApp: HasApp, showUnread: ShowUnread) => Stop }>
  /**
   * A screensaver, made by `lazyScreen`. It covers the whole desktop after some minutes without a touch, if the user's
   * settings say so.
   */
  atRest?: ComponentType<AtRest>
  /** Answers requests from sites on chain. Each key is the type of a request. */
  siteRequests?: Readonly<Record<string, LateRequest>>
}

export interface AtRest {
  /** Ends the screensaver. */
  onLeave: () => void
}

type Stop = () => void
/** Whether an app of this id can be opened. */
export type HasApp = (id: string) => boolean
/** Tells the desktop how much is unread in the app, for its icon. */
export type ShowUnread = (count: number) => void

/** What the desktop offers to the screen in a window. Each row of apps.ts picks what its screen needs. */
export interface Desk {
  /** The name to show for the user's wallet. It may be "". */
  walletName: string
  /**
   * Where in the app to go, for example to a certain post; null for its first page. `useAt` notices when this changes
   * while the app is open.
   */
  at: At | null
  /** Closes the window. */
  close(): void
  /**
   * Opens another app, at a place in it if one is given. For a small app that is not installed, opens the Den. Returns
   * false if no app has that id.
   */
  openApp(id: string, at?: string): boolean
  /**
   * Opens a window by its kind, for apps without an icon. `at` tells its screen what to show: openWindow('draft',
   * 'Counter (try)', 'counter').
   */
  openWindow(kind: string, title: string, at?: string): void
  /** Opens the website of the notes service, signed in if the user's web account allows it. */
  openNotes(): void
  /** The apps that the desktop lists, and those that the user installed. */
  apps(): readonly AppEntry[]
  /** The user's home: what is on it, and ways to add or remove things. */
  home: {
    /** What people call the home screen: "home" on a phone, and "desktop" on a wide screen. */
    name: 'home' | 'desktop'
    has(id: string): boolean
    put(id: string, there: boolean): void
    /**
     * Remembers apps that were read from the network. From then on, `openApp` can open them by "app:" and their txid.
     */
    learn(listings: readonly AppListing[]): void
    /**
     * The games in the home's Games folder, in its order. Without such a folder, those of the row `games` in apps.ts.
     */
    games(): readonly AppEntry[]
    /** Opens the home's Games folder, so that the user can rearrange it; null if there is no such folder. */
    editGames: (() => void) | null
  }
  /**
   * Asks the user a question. Questions that are already waiting come first. Returns false for a no, and if the window
   * closes or the question's `gone` is aborted before the answer.
   */
  ask(question: Question): Promise<boolean>
}

interface AppScreen {
  /** Loads the screen's code. */
  load: () => Promise<unknown>
  show(desk: Desk): ReactElement
}

/**
 * Makes an app's screen from the default export of a module. `hand` picks the screen's props from what the desktop
 * offers.
 */
export function screen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  ...[hand]: object extends Props ? [hand?: (desk: Desk) => Props] : [hand: (desk: Desk) => Props]
): AppScreen {
  const Screen: ComponentType<Props> = lazyScreen(load)
  return { load, show: (desk) => createElement(Screen, hand ? hand(desk) : ({} as Props)) }
}

/** One of the wallet's own screens, in a window that scrolls. */
export function walletScreen(load: () => Promise<{ default: ComponentType }>): AppScreen {
  const { show } = screen(load)
  return { load, show: (desk) => createElement(Page, { column: true }, show(desk)) }
}
