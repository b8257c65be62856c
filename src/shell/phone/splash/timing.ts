export type BootMode = 'quick' | 'full' | 'terminal'

const SHOWN_SECONDS: Record<BootMode, number> = { quick: 2.5, full: 4.4, terminal: 4.4 }
const LONGEST_WAIT_SECONDS = 7

/**
 * Users who want less motion see a still picture: the show as it looks after this many seconds. Then only the quick
 * show ends by itself.
 */
export const STILL_SECONDS = 3

/** Whether the show is over after `seconds`. It waits a while for its checks. */
export const isOver = (mode: BootMode, seconds: number, checked: boolean): boolean =>
  seconds >= SHOWN_SECONDS[mode] && (checked || seconds >= LONGEST_WAIT_SECONDS)

/** Whether the picture needs no more frames, although it is still fading out. */
export const isDrawn = (mode: BootMode, seconds: number): boolean => seconds >= SHOWN_SECONDS[mode] + 0.4
