// The functions that the bridge defines in each page. The app calls them by running a line of script there.
import type { Answer } from './channel.ts'

export interface PageHandle {
  /** Gives the document a word to send back, by which the app recognises it. */
  welcome(offered: string, page: { twetch: boolean }): void
  /** Answers a call, if this is still the document that made it. */
  answer(secret: string, answer: Answer): void
}

export const HANDLE = '__quenrixPage'
