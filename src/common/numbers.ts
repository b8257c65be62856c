// Sums that every room does.

/** The value, or the end of the range that it lies beyond; `most` where `least` is above it. */
export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))
