import { now } from '../clock.ts'

/**
 * Whoever asks for the same payment again within a day means the one of before: the wallet knows it so long, and so must every note of
 * one. Later they want a second one.
 */
export const SAME_WISH_MS = 86_400_000
/** The same in seconds. */
export const SAME_WISH_S = SAME_WISH_MS / 1000

/**
 * Whether a payment that was noted then is no longer meant. A clock that was set back since makes none old: it would be paid a second
 * time.
 */
export const isPastWish = (at: number): boolean => now() - at >= SAME_WISH_MS

/** What nobody can say of a payment so long after its first try may never be said: who asks for it again looks, and decides. */
export const UNSAID_MS = 900_000
