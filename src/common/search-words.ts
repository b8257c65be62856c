// What a search looks through, made once for each thing and before anybody types: a letter is then answered at once.
import { breather } from './clock.ts'

interface SearchWords<Item> {
  /** In lower case. */
  wordsOf: (item: Item) => string
  /** Makes the words of all items without holding up the page; the returned function ends it. */
  readAhead: (items: readonly Item[]) => () => void
}

/** For items that never change: another text is another item. */
export function searchWords<Item extends object>(textOf: (item: Item) => string): SearchWords<Item> {
  const words = new WeakMap<Item, string>()
  const wordsOf = (item: Item) => {
    const known = words.get(item)
    if (known !== undefined) return known
    const made = textOf(item).toLowerCase()
    words.set(item, made)
    return made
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
    }
    void read()
    return () => {
      isWanted = false
    }
  }
  return { wordsOf, readAhead }
}
