/** Whether fingers lead on this screen: what is pressed is larger then, and the keyboard comes only when it is wanted. */
export const isThumbed = (): boolean => globalThis.matchMedia?.('(pointer: coarse)').matches ?? false
