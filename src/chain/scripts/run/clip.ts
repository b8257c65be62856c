/** A text, trimmed and cut to `max` characters; null if nothing is left, or if the value is not a text. */
export const clipTo = (max: number, text: unknown): string | null =>
  typeof text === 'string' ? text.trim().slice(0, max) || null : null
