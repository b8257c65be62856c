// What is drawn together with a letter delays it. Right after one has shown, there is time until the next.
import { later, now } from '#common/clock.ts'

/** Whoever types no letter for so long has stopped. */
const TYPING_MS = 300

let typedAt = Number.NEGATIVE_INFINITY
const waiting = new Set<() => void>()

function release(): void {
  const tasks = [...waiting]
  waiting.clear()
  for (const task of tasks) task()
}

/** To be told at each letter. */
export function letterTyped(): void {
  typedAt = now()
  // A task of its own: the letter's picture comes first.
  requestAnimationFrame(() => later(0, release))
}

/** Does it now, or, while somebody types, after their next letter. */
export function betweenLetters(task: () => void): void {
  if (now() - typedAt > TYPING_MS) {
    task()
    return
  }
  waiting.add(task)
  later(TYPING_MS, () => {
    if (waiting.delete(task)) task()
  })
}
