/** Whether this screen is mainly used with fingers: buttons are larger then, and the keyboard comes when wanted. */
export const isThumbed = (): boolean => globalThis.matchMedia?.('(pointer: coarse)').matches ?? false
