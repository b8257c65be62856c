import { method } from '../methods.ts'
import { bookFor, dropBooks, keepKeys, syncBeforeLeaving, syncBook, syncBooks } from './sync.ts'
import { bookNote, bookOn, bookSoon, setBookStore } from './timing.ts'

/** Address books that the devices of a phrase share. */
export class BookMethods {
  bookFor = method(bookFor)
  bookNote = method(bookNote)
  bookOn = method(bookOn)
  bookSoon = method(bookSoon)
  dropBooks = method(dropBooks)
  keepKeys = method(keepKeys)
  setBookStore = method(setBookStore)
  syncBeforeLeaving = method(syncBeforeLeaving)
  syncBook = method(syncBook)
  syncBooks = method(syncBooks)
}
