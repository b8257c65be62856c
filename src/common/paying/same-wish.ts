import { now } from '../clock.ts'

/**
 * For how long a payment counts as the earlier one if somebody asks for the same again. The wallet recognises it for
 * that long, so every note of a payment has to last as long. After that, the same request means a second payment.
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
 * If nobody knows what became of a payment so long after its first try, perhaps nobody ever will. The user is told so
 * once. If they ask for the same payment after that, it is made again.
 */
export const UNSAID_MS = 900_000
