// Opens an app on the desktop from anywhere: openApp('mail', letterId). With a place, the app shows that place, even if
// the app is open already.
import { announce } from './events.ts'

interface Opening {
  id: string
  /** A place in the app: a listing, a letter, a district. */
  at?: string
}

/**
 * A place in an app where somebody wants to go. Each wish is a new object, so that a second wish for the same place
 * counts, too.
 */
export interface At {
  readonly place: string
}

/**
 * The app that was asked for last, until the desktop takes it. There is no desktop before the first balance is drawn.
 */
let waiting: Opening | null = null

export function openApp(id: string, at?: string): void {
  waiting = { id, at }
  announce('quenrix:open-app', waiting)
}

/** The app that was asked for before there was a desktop. It is handed out only once. */
export function takeWaitingApp(): Opening | null {
  const asked = waiting
  waiting = null
  return asked
}
