import { now } from '../clock.ts'

/**
 * How long the wallet recognises a payment if somebody asks for the same one again. Notes of payments have to last as
 * long. After that, the same request makes a second payment.
 */
export const SAME_WISH_MS = 86_400_000
/** `SAME_WISH_MS` in seconds. */
export const SAME_WISH_S = SAME_WISH_MS / 1000

/**
 * Whether a payment noted at `at` is so old that asking for the same again means a second payment. Returns false if the
 * clock has been set back since, so that nobody pays twice by mistake.
 */
export const isPastWish = (at: number): boolean => now() - at >= SAME_WISH_MS

/**
 * How long after its first try a payment may stay without news. After that, perhaps nobody will ever know what became
 * of it. The user is told so once. If they then ask for the same payment again, it is made again.
 */
export const UNSAID_MS = 900_000
