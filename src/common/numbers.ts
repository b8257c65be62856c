// Small calculations that are needed everywhere.

/** The value, moved to the nearest end if it is outside the range; `most` if `least` is above `most`. */
export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))
