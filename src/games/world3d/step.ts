/**
 * The longest time by which one frame moves a world on, in seconds, unless the world sets another. If the last frame was
 * longer ago, the page was away or the device was busy.
 */
const LONGEST_STEP = 0.1

/** Limits the time by which a frame moves a world on. Time never runs back, and no step is so long that it passes through a wall. */
export const frameStep = (seconds: number, longest = LONGEST_STEP): number => Math.min(longest, Math.max(0, seconds))
