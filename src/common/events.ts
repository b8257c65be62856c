// Window events, for parts of the app that don't know each other. Use an event to announce a change or to open
// something. If you need an answer, call a function.

import type { LookSettings } from './types/look.ts'
import type { ReadingStatus } from './types/reading.ts'
import type { WalletState } from './types/wallet.ts'

/** Every event with the type of its detail. `undefined` means that the event has none. */
export interface AppEvents {
  // The wallet.
  'quenrix:wallet-changed': WalletState
  /** What the wallet is reading, sent at every change; null when there is nothing to show. */
  'quenrix:reading': ReadingStatus | null
  /** Sent every second while `wallet.send` makes a payment; null at its end. */
  'quenrix:sending': SendingStatus | null
  /** A payment began or ended: `payingSince()` says whether one is under way. */
  'quenrix:paying': undefined
  /**
   * The user wants to stop what is being sent. `wallet.send` can be stopped until the payment is signed, and a large
   * upload until it ends.
   */
  'quenrix:stop-sending': undefined
  /** A large upload began, went on or ended: `uploadNow()` says how far it is. */
  'quenrix:uploading': undefined
  /** What the syncing of a Twetch account is doing, in words. */
  'quenrix:twetch-syncing': string
  /** The user's identity may have changed, or there is none because the wallet was locked. */
  'quenrix:signer': undefined
  /** The wallet is being locked: from now on, the user does not see the outcome of anything they pressed. */
  'quenrix:locking': undefined
  /** Told to web pages that use the Yours interface. */
  'quenrix:yours-event': 'signedOut' | 'switchAccount'
  /** A resync that the user asked for has finished reading the chain, even if that failed. */
  'quenrix:resynced': undefined
  /** A change could not be saved in the background, so the shell has to report it. */
  'quenrix:save-failed': { where: string; message: string }

  /** News for the user, such as the outcome of something that they started on a screen that is closed by now. */
  'quenrix:told': { tone: 'good' | 'bad'; text: string }

  // The phone and its browser view.
  /** The phone asked the app to open this link. */
  'quenrix:open-url': string
  /** The app's own screens came to the front (true), or went behind a web page or the phone's home (false). */
  'quenrix:front': boolean
  'quenrix:browser': BrowserState
  /** The page in front moved to this address. */
  'quenrix:app-url': string
  'quenrix:app-closed': undefined
  /** A page of Twetch's site asks the app to show what the wallet can do about it. This is the page's address. */
  'quenrix:twetch-layer': string
  /** A page of the town game, to open full screen. */
  'quenrix:game': string
  /** The browser did not allow the app to open this web page in a new tab. The user has to tap once more. */
  'quenrix:held': string
  /** A notification was opened: `go` says where in the app. */
  'quenrix:note-open': { app: string; go: Record<string, unknown> }

  // Opening things.
  'quenrix:tab': ShellTab
  /** Sent by `openApp`. */
  'quenrix:open-app': { id: string; at?: string }
  // Most of these open an app at a certain place; `desktop/opening/listen-to-openings.ts` says which app.
  /** A district of the land map, by its number. */
  'quenrix:velmora-focus': { height: number }
  /** The address of a web page, an app, or a site on chain ("chain:<outpoint>"). */
  'quenrix:open': string | { url: string; title?: string }
  'quenrix:open-terminal': undefined
  /** A classified ad. */
  'quenrix:open-listing': { txid: string }
  'quenrix:market-open': { txid: string }
  'quenrix:coin-open': { token: string }
  /**
   * What to show in Zevizo, the app for Twetch's collectibles. `collection` is a collection's id, or its name as Twetch
   * writes it in addresses. `sendTo` is a Twetch user, for whom the user then picks a collectible.
   */
  'quenrix:zevizo': { collection: string } | { sendTo: string }
  /** Sound that the phone has recorded, for the radio app. Each event contains whole frames (radio messages). */
  'quenrix:radio-sound': { samples: ArrayLike<number>; rate: number }
  /** A place on the network map. */
  'quenrix:sumaris-open': { at: string }
  /** A subject of the encyclopedia that somebody wants to write about. */
  'quenrix:dravo-write': { subject: string }
  /** A page to publish: `page`, and perhaps its `name`. */
  'quenrix:site-draft': Record<string, unknown>

  // What changed on this device, or at the reader.
  /** This device has no room left for a setting that the user changed. */
  'quenrix:not-kept': undefined
  'quenrix:look': LookSettings
  'quenrix:drummetsv': { on: boolean }
  'quenrix:screensaver': boolean
  'quenrix:view-as': boolean
  'quenrix:featured': undefined
  'quenrix:featured-apps': undefined
  /** Bookmarks, the browser's history, or a name that the user gave to a site. */
  'quenrix:book': undefined
  'quenrix:sites-installed': undefined
  'quenrix:tods-changed': undefined
  /** The page's player starts, so a video that plays in the Library has to pause. */
  'quenrix:player-play': undefined
  /** Nations have to be read again, for example because the user changed one or saved a city on chain. */
  'vivevizu:nations': undefined
  /** The user bought a board. */
  'quenrix:boards': undefined
  /** The user changed a clan, for example by founding, joining or leaving it. */
  'quenrix:clans': undefined
  /** A city was kept on this device, or dropped from it. */
  'vivevizu:kept': undefined
  /** The letters on this device may have changed. */
  'quenrix-mail': undefined
}

export type ShellTab = 'assets' | 'pieces' | 'activity' | 'tokens' | 'send' | 'receive' | 'apps' | 'settings'

export interface SendingStatus {
  /** In words: "signing". */
  step: string
  seconds: number
  /** Whether the user can still stop the payment, because it is not signed yet. */
  canStop: boolean
}

/** The web page in the phone's browser view. `tucked` means that it is open, but hidden behind the app. */
export interface BrowserState {
  open: boolean
  tucked: boolean
  url: string
  /** The page's title; "" if it has none, or while it is not known. */
  title: string
  loading: boolean
}

type Detail<Name extends keyof AppEvents> = [AppEvents[Name]] extends [undefined] ? [] : [detail: AppEvents[Name]]

// Tests and the engine also run without a window.
const target: EventTarget = typeof window === 'undefined' ? new EventTarget() : window

export function announce<Name extends keyof AppEvents>(name: Name, ...[detail]: Detail<Name>): void {
  target.dispatchEvent(new CustomEvent(name, { detail }))
}

/** Calls the listener at every event of that name until the returned function is called. */
export function listen<Name extends keyof AppEvents>(
  name: Name,
  listener: (detail: AppEvents[Name]) => void,
): () => void {
  const heard = (event: Event) => listener((event as CustomEvent<AppEvents[Name]>).detail)
  target.addEventListener(name, heard)
  return () => target.removeEventListener(name, heard)
}
