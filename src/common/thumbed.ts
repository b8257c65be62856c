/** Whether this screen is mainly used with fingers. */
export const isThumbed = (): boolean => globalThis.matchMedia?.('(pointer: coarse)').matches ?? false
