// What an app is: one row of apps.ts. Launcher, search, windows, background work and the whole-app test loop over the rows,
// and none of them asks which app it has.

import { type ComponentType, createElement, type ReactElement } from 'react'
import type { At } from '#common/open-app.ts'
import type { AppListing } from '#people/sites/app-listings.ts'
import { Page } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import type { LateRequest, Question } from '#ui/strangers/requests/request.ts'

/** How an app stands on the desktop. Entries that are no rows (a listed app, a folder) are made while the app runs. */
export interface AppEntry {
  /** Stored in people's home layouts: it never changes. */
  id: string
  /** Under the icon, in the window's title, found by the search. */
  name: string
  /** An emoji, or "img:" and the address of a picture. */
  glyph: string
  /** One line that says what it is for: lower case, no full stop. */
  note: string
  /** What else people look for when they mean it, in lower case: the search finds it by them, too. */
  words?: string
  /** A site is marked as one, and opens as a web page. */
  group: 'app' | 'site'
  /** The kind of window that it opens; without one it is the id. */
  window?: string
  /** The web address, or "chain:" and an outpoint, that it opens in place of a screen. */
  url?: string
  /** The apps inside, when it is a folder. */
  folder?: readonly string[]
  /** The network's own site on chain that it opens, by name. */
  site?: string
  /** The window that opens in its place while that site is nowhere on chain. */
  siteless?: string
  /** Why it asks for a Twetch account first. */
  twetchFirst?: string
}

export interface App extends AppEntry {
  /** What its window shows; none for those that open an address or a folder. */
  screen?: AppScreen
  /** Its window opens from elsewhere: no icon, not in the launcher. */
  unlisted?: true
  /** What goes on from unlock to lock, whether its window is open or not. The module's default export starts it. */
  whileOpen?: () => Promise<{ default: (hasApp: HasApp, showUnread: ShowUnread) => Stop }>
  /** Lies over the whole desktop after minutes without a touch; made by `lazyScreen`. */
  atRest?: ComponentType<AtRest>
  /** What sites on chain may ask of it, by the type of their message. */
  siteRequests?: Readonly<Record<string, LateRequest>>
}

export interface AtRest {
  /** Ends it. */
  onLeave: () => void
}

type Stop = () => void
/** Whether an app of this id can be opened. */
export type HasApp = (id: string) => boolean
/** Tells how much is unread in the app, for its icon. */
export type ShowUnread = (count: number) => void

/** What the desktop hands to a window. A row picks what its screen needs; whatever else a screen wants becomes a line here. */
export interface Desk {
  /** What the desktop calls the user's wallet; "" when it has no name. */
  walletName: string
  /** Where in the app somebody wants to be, or what the window is of; it changes when the app is opened again: `useAt`. */
  at: At | null
  /** Closes the window. */
  close(): void
  /** Opens another app, at a place in it when one is given; false when there is none of that id. */
  openApp(id: string, at?: string): boolean
  /** Opens a window that no icon stands for, with what it takes: openWindow('draft', 'Counter (try)', 'counter'). */
  openWindow(kind: string, title: string, at?: string): void
  /** The notes service's own site, signed in where the user's web account allows it. */
  openNotes(): void
  /** All that can be opened by its id: apps, and what the user installed. */
  apps(): readonly AppEntry[]
  /** The user's home: what stands on it, and what is put there or taken away. */
  home: {
    /** What it is called on this screen. */
    name: 'home' | 'desktop'
    has(id: string): boolean
    put(id: string, there: boolean): void
    /** Apps of the network that were read just now: from then on they open by "app:" and their txid. */
    learn(listings: readonly AppListing[]): void
    /** The games there are, in the order of their folder. */
    games(): readonly AppEntry[]
    /** Arranges that folder; null while the home has none. */
    editGames: (() => void) | null
  }
  /** Puts a question to the user, after those that wait already. No, when the window closes before. */
  ask(question: Question): Promise<boolean>
}

interface AppScreen {
  /** Loads its code; nothing does so before its window opens. */
  load: () => Promise<unknown>
  show(desk: Desk): ReactElement
}

/** The screen that a module exports by default, and what it is handed of the desk. */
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
