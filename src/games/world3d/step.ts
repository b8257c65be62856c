/** The longest time that passes in a world within one frame, in seconds, unless the world sets another limit. */
const LONGEST_STEP = 0.1

/**
 * Returns how many seconds pass in a world within one frame: never less than 0, and no more than `longest`, even after
 * a pause.
 */
export const frameStep = (seconds: number, longest = LONGEST_STEP): number => Math.min(longest, Math.max(0, seconds))
