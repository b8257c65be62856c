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

/** Whoever has the page in sight for so long after a payment has read that it went out. */
const UNREAD_MS = 1_000

/** To be called when a payment went out: runs the task once its payer has read so. The returned function calls it off. */
export const onceRead = (task: () => void): (() => void) => laterInSight(UNREAD_MS, task)
