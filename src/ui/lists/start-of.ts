/**
 * The start of a stranger's text, for lists. An endless word of Arabic letters would take the browser seconds, even
 * where most of it is hidden.
 */
export const startOf = (text: string): string => text.slice(0, 1_000)
