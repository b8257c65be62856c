// What an app is: one row of apps.ts. Launcher, search, windows, background work and the whole-app test loop over the rows,
// and none of them asks which app it has.

import { type ComponentType, createElement, type ReactElement } from 'react'
import { Page } from '#ui/frame/app-frame.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'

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
  /** Why it asks for a Twetch account first. */
  twetchFirst?: string
}

export interface App extends AppEntry {
  /** What its window shows; none for those that open an address or a folder. */
  screen?: AppScreen
  /** Its window opens from elsewhere: no icon, not in the launcher. */
  unlisted?: true
  /** What goes on from unlock to lock, whether its window is open or not. The module's default export starts it. */
  whileOpen?: () => Promise<{ default: () => Stop }>
}

type Stop = () => void

/** What the desktop hands to a window. A row picks what its screen needs; whatever else a screen wants becomes a line here. */
export interface Desk {
  /** What the desktop calls the user's wallet; "" when it has no name. */
  walletName: string
  /** What the window was opened with, such as a name or a place. */
  argument: string | null
  /** Closes the window. */
  close(): void
  /** Opens another app; false when there is none of that id. */
  openApp(id: string): boolean
  /** Puts a question to the user, after those that wait already. No, when the window closes before. */
  ask(question: Question): Promise<boolean>
}

export interface Question {
  readonly title: string
  readonly detail: string
  /** A yes cannot be undone, or costs something. */
  readonly danger?: boolean
}

export interface AppScreen {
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
  return { load, show: (desk) => createElement(Page, null, show(desk)) }
}
