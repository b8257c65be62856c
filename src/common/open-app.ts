// Opens an app on the desktop from anywhere: openApp('mail', letterId). If a place is given, the app goes there, even
// if it is open already.
import { announce } from './events.ts'

interface Opening {
  id: string
  /** What a place is depends on the app: a listing, a letter, a district. */
  at?: string
}

/** A place in an app where somebody wants to go. A new object each time, so that they can ask for it again. */
export interface At {
  readonly place: string
}

/** An app that was asked for and not opened yet: there is no desktop before the first balance is drawn. */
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
