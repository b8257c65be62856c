/** A text trimmed and cut to a length; null for an empty one and for anything else. */
export const clipTo = (max: number, text: unknown): string | null =>
  typeof text === 'string' ? text.trim().slice(0, max) || null : null
