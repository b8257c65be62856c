import { listen } from '../events.ts'
import { laterInSight } from '../later-in-sight.ts'

let locks = 0
listen('quenrix:locking', () => void locks++)

/**
 * Call this when the user presses something. Afterwards, the returned function tells whether they can still see the
 * outcome: a lock closes every screen.
 */
export function hearing(): () => boolean {
  const before = locks
  return () => locks === before
}

/** How long after a payment its payer has read that it went out, if they can see the page then. */
const UNREAD_MS = 1_000

/**
 * Call this when a payment has gone out. It runs the task once the payer has had time to read that; the returned
 * function cancels it.
 */
export const onceRead = (task: () => void): (() => void) => laterInSight(UNREAD_MS, task)
