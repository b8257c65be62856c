import { later } from '#common/clock.ts'
import { betweenLetters } from './between-letters.ts'

/** How long to collect items after the last ones were handed on: many people may talk at once. */
const TOGETHER_MS = 200

interface Together<Item> {
  add(item: Item): void
  /** Hands on at once what is still waiting. */
  flush(): void
}

/** Hands on a single item at once, but a stream of them only a few times a second. */
export function together<Item>(take: (items: Item[]) => void): Together<Item> {
  let waiting: Item[] = []
  let isResting = false
  const flush = () => {
    const items = waiting
    waiting = []
    if (items.length > 0) take(items)
  }
  const rest = () => {
    isResting = true
    betweenLetters(() => {
      flush()
      later(TOGETHER_MS, () => {
        isResting = false
        if (waiting.length > 0) rest()
      })
    })
  }
  return {
    add(item) {
      waiting.push(item)
      if (!isResting) rest()
    },
    flush,
  }
}
