/** The longest time that one frame moves a world on. If the wait was longer, the page was away or the device was busy. */
const LONGEST_STEP = 0.1

/** How many seconds a layer moves on: never back, and never so far that a step passes through a wall. */
export const frameStep = (seconds: number, longest = LONGEST_STEP): number => Math.min(longest, Math.max(0, seconds))
