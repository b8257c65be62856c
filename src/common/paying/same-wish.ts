import { now } from '../clock.ts'

/**
 * Whoever asks for the same payment again within a day means the earlier one. The wallet recognises it for that long,
 * and so must every note of a payment. After that, they want a second one.
 */
export const SAME_WISH_MS = 86_400_000
/** The same in seconds. */
export const SAME_WISH_S = SAME_WISH_MS / 1000

/**
 * Whether a payment noted at that time is no longer meant. If the clock has been set back since, it still is: otherwise
 * it would be paid twice.
 */
export const isPastWish = (at: number): boolean => now() - at >= SAME_WISH_MS

/**
 * If nobody can say what became of a payment this long after its first try, perhaps nobody ever will. Whoever asks for
 * it again has to look for themselves, and decide.
 */
export const UNSAID_MS = 900_000
