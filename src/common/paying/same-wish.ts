import { now } from '../clock.ts'

/**
 * How long the wallet recognises a payment that is asked for again. After that, the same request makes a second
 * payment. Notes of payments have to last at least this long.
 */
export const SAME_WISH_MS = 86_400_000
/** `SAME_WISH_MS` in seconds. */
export const SAME_WISH_S = SAME_WISH_MS / 1000

/**
 * Whether a payment noted at `at` is so old that asking for the same again means a second payment. Returns false if
 * `at` lies in the future, because the clock was set back: nobody should pay twice by mistake.
 */
export const isPastWish = (at: number): boolean => now() - at >= SAME_WISH_MS

/**
 * For MNEE and the coins of other chains. While nobody knows what became of a payment, asking for it again fails. If
 * the first try is older than this, that failure is the last one: the next request pays again.
 */
export const UNSAID_MS = 900_000

/** If no service knows a payment this long after it was signed, the payment counts as never sent. */
const ON_ITS_WAY_MS = 600_000

/**
 * Whether a payment that was signed at the time `at` is so new that the services may not know it yet. While this is
 * true, never conclude that the payment did not go out.
 */
export const mayBeOnItsWay = (at: number): boolean => mayBeYounger(at, ON_ITS_WAY_MS)

/**
 * Whether a payment noted at `at` may be younger than `ms`. Use this, not `timeSince`, to decide how long a payment
 * keeps the user from making another one.
 */
export function mayBeYounger(at: number, ms: number): boolean {
  // If the clock was set back since, the age is negative, and the payment may be new. A clock that was wrong by more
  // than a day must not keep the user waiting.
  const age = now() - at
  return age < ms && age > -SAME_WISH_MS
}
