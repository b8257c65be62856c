// Opens an app on the desktop from anywhere: openApp('mail', letterId). At a place in it, when one is given, whether it is open
// already or not.
import { announce } from './events.ts'

interface Opening {
  id: string
  /** What a place is, the app says: a listing, a letter, a district. */
  at?: string
}

/** Where in an app somebody wants to be: a new object each time, so that the same place can be asked for again. */
export interface At {
  readonly place: string
}

/** What nobody has opened yet: there is no desktop before the first balance is drawn. */
let waiting: Opening | null = null

export function openApp(id: string, at?: string): void {
  waiting = { id, at }
  announce('quenrix:open-app', waiting)
}

/** What was asked for before there was a desktop, once. */
export function takeWaitingApp(): Opening | null {
  const asked = waiting
  waiting = null
  return asked
}
