// Keeps typing fast. While the user types, other work waits until their latest letter is on the screen.
import { later, now } from '#common/clock.ts'

/** After this long without a letter, the user has stopped typing. */
const TYPING_MS = 300

let typedAt = Number.NEGATIVE_INFINITY
const waiting = new Set<() => void>()

function release(): void {
  const tasks = [...waiting]
  waiting.clear()
  for (const task of tasks) task()
}

/** Call this for each letter that the user types. */
export function letterTyped(): void {
  typedAt = now()
  // Run this in a task of its own, so that the letter is drawn first.
  requestAnimationFrame(() => later(0, release))
}

/** Runs the task now, unless the user is typing. The task then runs after their next letter, or when they pause. */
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
