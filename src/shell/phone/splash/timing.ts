export type BootMode = 'quick' | 'full' | 'terminal'

const SHOWN_SECONDS: Record<BootMode, number> = { quick: 2.5, full: 4.4, terminal: 4.4 }
const LONGEST_WAIT_SECONDS = 7

/** The moment that the still picture shows if the user wants less motion. Only the quick show then ends by itself. */
export const STILL_SECONDS = 3

/** Whether the show is over after `seconds`. It waits a while for its checks. */
export const isOver = (mode: BootMode, seconds: number, checked: boolean): boolean =>
  seconds >= SHOWN_SECONDS[mode] && (checked || seconds >= LONGEST_WAIT_SECONDS)

/** Whether the picture needs no more frames, although it is still fading out. */
export const isDrawn = (mode: BootMode, seconds: number): boolean => seconds >= SHOWN_SECONDS[mode] + 0.4
