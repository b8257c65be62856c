// Opens an app on the desktop from anywhere: openApp('mail', letterId). With a place, the app shows that place, even if
// the app is open already.
import { announce } from './events.ts'

interface Opening {
  id: string
  /** Where in the app to go, for example the id of a letter or a district. */
  at?: string
}

/**
 * A place in an app that somebody asked for. It is a new object each time, so that asking for the same place twice
 * counts twice.
 */
export interface At {
  readonly place: string
}

/**
 * The latest app that was asked for, until the desktop opens it. After an unlock, the desktop does not exist yet: it is
 * built once the first screen is drawn.
 */
let waiting: Opening | null = null

export function openApp(id: string, at?: string): void {
  waiting = { id, at }
  announce('quenrix:open-app', waiting)
}

/** Returns the app that is waiting to be opened, and forgets it; null if there is none. */
export function takeWaitingApp(): Opening | null {
  const asked = waiting
  waiting = null
  return asked
}
