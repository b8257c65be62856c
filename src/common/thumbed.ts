/** Whether this screen is mainly used with fingers. Then the keyboard stays closed until the user taps a field. */
export const isThumbed = (): boolean => globalThis.matchMedia?.('(pointer: coarse)').matches ?? false
