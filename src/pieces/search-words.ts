// Searches long lists for a text. It collects the words of each item only once; `readAhead` can do that before the user
// types, so that each letter gets its results immediately.
import { breather } from '#common/clock.ts'

interface SearchWords<Item> {
  /** Returns the words of an item in which to search, in lower case. */
  wordsOf: (item: Item) => string
  /**
   * Returns the items whose words contain the text. The text has to be in lower case, and must not be empty. Quick even
   * among thousands.
   */
  having: (items: readonly Item[], text: string) => Item[]
  /** Collects the words of all items without holding up the page; the returned function stops this. */
  readAhead: (items: readonly Item[]) => () => void
}

/** The words of a whole list in one text: looking through one long text is many times as fast as through thousands. */
interface Book {
  text: string
  /** For each item, the position in the text at which the next item's words begin. */
  ends: Uint32Array
}

const BETWEEN = '\0'

/** Remembers the words of each item and of each list, so neither may change. Make a new item or list instead. */
export function searchWords<Item extends object>(textOf: (item: Item) => string): SearchWords<Item> {
  const words = new WeakMap<Item, string>()
  const wordsOf = (item: Item) => {
    const known = words.get(item)
    if (known !== undefined) return known
    const made = textOf(item).toLowerCase()
    words.set(item, made)
    return made
  }

  const books = new WeakMap<readonly Item[], Book>()
  const bookOf = (items: readonly Item[]): Book => {
    const known = books.get(items)
    if (known) return known
    const all = items.map(wordsOf)
    const ends = new Uint32Array(all.length)
    let end = 0
    for (const [at, { length }] of all.entries()) {
      end += length + BETWEEN.length
      ends[at] = end
    }
    const book = { text: all.join(BETWEEN), ends }
    books.set(items, book)
    return book
  }
  const having = (items: readonly Item[], text: string) => {
    const book = bookOf(items)
    const found: Item[] = []
    let at = 0
    for (let place = book.text.indexOf(text); place >= 0; place = book.text.indexOf(text, book.ends[at])) {
      while ((book.ends[at] ?? Number.POSITIVE_INFINITY) <= place) at++
      const item = items[at]
      if (!item) break
      found.push(item)
    }
    return found
  }

  const readAhead = (items: readonly Item[]) => {
    let isWanted = true
    const read = async () => {
      const breathe = breather()
      for (const item of items) {
        if (!isWanted) return
        wordsOf(item)
        await breathe()
      }
      bookOf(items)
    }
    void read()
    return () => {
      isWanted = false
    }
  }
  return { wordsOf, having, readAhead }
}
