import { method } from '../methods.ts'
import { bookFor, dropBooks, keepKeys, syncBeforeLeaving, syncBook, syncBooks } from './sync.ts'
import { bookNote, bookOn, bookSoon, setBookStore } from './timing.ts'

/** Address books: lists of a wallet's keys, shared by all devices that have this wallet. */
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
