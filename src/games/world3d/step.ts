/** A longer wait between two frames was no time in the world: the page was away, or the device was busy. */
const LONGEST_STEP = 0.1

/** How many seconds a layer moves on: never back, and never so far that a step passes through a wall. */
export const frameStep = (seconds: number, longest = LONGEST_STEP): number => Math.min(longest, Math.max(0, seconds))
