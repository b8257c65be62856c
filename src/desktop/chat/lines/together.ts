import { later } from '#common/clock.ts'
import { betweenLetters } from './between-letters.ts'

/** How long to collect items before passing them on together. Many people may write at the same time. */
const TOGETHER_MS = 200

interface Together<Item> {
  add(item: Item): void
  /** Passes on immediately what was collected so far. */
  flush(): void
}

/**
 * Passes items on to `take`. If many arrive in a short time, they are collected, and `take` is only called a few times
 * a second.
 */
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
