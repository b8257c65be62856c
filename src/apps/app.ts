// What an app is: one row of apps.ts. Launcher, search, windows, background work and the whole-app test go through the
// rows, and none of them depends on a particular app.

import { type ComponentType, createElement, type ReactElement } from 'react'
import type { At } from '#common/open-app.ts'
import type { AppListing } from '#people/sites/app-listings.ts'
import { Page } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { LateRequest, Question } from '#ui/strangers/requests/request.ts'

/** How an app appears on the desktop. Entries without a row (a listed app, a folder) are made while Quenrix runs. */
export interface AppEntry {
  /** Never change this: it is stored in people's home layouts. */
  id: string
  /** Shown under the icon and in the window's title, and found by the search. */
  name: string
  /** An emoji, or "img:" and the address of a picture. */
  glyph: string
  /** One line that says what the app is for: lower case, no full stop. */
  note: string
  /** Other words that people may search for, in lower case. */
  words?: string
  /** A site is marked as one, and opens as a web page. */
  group: 'app' | 'site'
  /** The kind of window that the app opens; if not set, the kind is the app's id. */
  window?: string
  /** The web address, or "chain:" and an outpoint, that opens instead of a screen. */
  url?: string
  /** The ids of the apps inside, if this is a folder. */
  folder?: readonly string[]
  /** The name of the network's own site on chain that the app opens. */
  site?: string
  /** The window that opens instead while that site is not on chain. */
  siteless?: string
  /** Why the app asks for a Twetch account first. */
  twetchFirst?: string
}

export interface App extends AppEntry {
  /** What its window shows; missing for apps that open an address or a folder. */
  screen?: AppScreen
  /** Has no icon and is not in the launcher: its window is opened from elsewhere. */
  unlisted?: true
  /** What runs from unlock to lock, whether its window is open or not. The module's default export starts it. */
  whileOpen?: () => Promise<{ default: (hasApp: HasApp, showUnread: ShowUnread) => Stop }>
  /** A screensaver that covers the whole desktop after some minutes without a touch; made by `lazyScreen`. */
  atRest?: ComponentType<AtRest>
  /** What sites on chain may ask of the app, by the type of their message. */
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

/** What the desktop offers to a window. A row picks what its screen needs; if a screen needs something else, add it here. */
export interface Desk {
  /** What the desktop calls the user's wallet; "" when it has no name. */
  walletName: string
  /** The place in the app to go to, or what the window is about. Changes when the app is opened again: use `useAt`. */
  at: At | null
  /** Closes the window. */
  close(): void
  /** Opens another app, at a place in it if one is given; returns false if no app has that id. */
  openApp(id: string, at?: string): boolean
  /** Opens a window that has no icon, with what it needs: openWindow('draft', 'Counter (try)', 'counter'). */
  openWindow(kind: string, title: string, at?: string): void
  /** Opens the notes service's own site, signed in if the user's web account allows it. */
  openNotes(): void
  /** Everything that can be opened by its id: apps, and what the user installed. */
  apps(): readonly AppEntry[]
  /** The user's home: what is on it, and ways to add or remove things. */
  home: {
    /** What the home is called on this screen. */
    name: 'home' | 'desktop'
    has(id: string): boolean
    put(id: string, there: boolean): void
    /** Takes apps of the network that were just read: from then on they open by "app:" and their txid. */
    learn(listings: readonly AppListing[]): void
    /** All games, in the order of their folder. */
    games(): readonly AppEntry[]
    /** Opens the games folder for rearranging; null while the home has none. */
    editGames: (() => void) | null
  }
  /** Asks the user a question, after those that are already waiting. Returns no if the window closes first. */
  ask(question: Question): Promise<boolean>
}

interface AppScreen {
  /** Loads its code, which happens only when its window opens. */
  load: () => Promise<unknown>
  show(desk: Desk): ReactElement
}

/** The screen that a module exports by default, with the props that it gets from the desk. */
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
