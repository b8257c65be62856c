/*
 * Gives components one shared snapshot of the bookmarks and history, rebuilt after a
 * `quenrix:book` event.
 */
import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { bookmarks, browserHistory, type Visit } from '#ui/browser/book.ts'

interface Book {
  marks: readonly Visit[]
  history: readonly Visit[]
}

let book: Book | null = null

const bookNow = (): Book => {
  // React compares snapshots by identity, so a new object on every call would make it render
  // endlessly.
  book ??= { marks: bookmarks(), history: browserHistory() }
  return book
}

const subscribe = (changed: () => void) =>
  listen('quenrix:book', () => {
    book = null
    changed()
  })

/** Bookmarks and history, as they change. */
export const useBook = (): Book => useSyncExternalStore(subscribe, bookNow)
