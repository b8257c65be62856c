import { now } from '../clock.ts'

/**
 * Whoever asks for the same payment again within a day means the earlier one. The wallet recognises it for that long,
 * and so must every note of a payment. After that, they want a second one.
 */
export const SAME_WISH_MS = 86_400_000
/** `SAME_WISH_MS` in seconds. */
export const SAME_WISH_S = SAME_WISH_MS / 1000

/**
 * Whether a payment is so old that whoever asks for the same now wants a second one. `at` is when it was noted. If the
 * clock has been set back since, the answer is no: otherwise the payment would be made twice.
 */
export const isPastWish = (at: number): boolean => now() - at >= SAME_WISH_MS

/**
 * How long to wait for news of a payment after its first try. If nobody can say by then what became of it, perhaps
 * nobody ever will. Whoever asks for it again has to look for themselves, and decide.
 */
export const UNSAID_MS = 900_000
