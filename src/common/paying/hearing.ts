import { listen } from '../events.ts'
import { laterInSight } from '../later-in-sight.ts'

let locks = 0
listen('quenrix:locking', () => void locks++)

/**
 * Call this when the user presses something, before the first `await`, because it only notices locks that come after
 * it. The returned function tells whether the user can still see the outcome. After a lock they can't, because it
 * closes every screen.
 */
export function hearing(): () => boolean {
  const before = locks
  return () => locks === before
}

/** How long a user needs to read that their payment went out. */
const UNREAD_MS = 1_000

/**
 * Call this when a payment has gone out. Runs the task when the user has had time to read that, and not while the page
 * is hidden. The returned function cancels it.
 */
export const onceRead = (task: () => void): (() => void) => laterInSight(UNREAD_MS, task)
