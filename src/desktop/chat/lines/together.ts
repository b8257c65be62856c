import { later } from '#common/clock.ts'
import { betweenLetters } from './between-letters.ts'

/** Many may talk at once: what follows so soon is drawn with the next. */
const TOGETHER_MS = 200

interface Together<Item> {
  add(item: Item): void
  /** Takes at once what still waits. */
  flush(): void
}

/** Hands single things on at once, and a stream of them a few times a second. */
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
