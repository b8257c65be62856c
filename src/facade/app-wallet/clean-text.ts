// Words of strangers inside our own sentences: they must neither break a line, nor turn the writing round, nor push the rest
// out of sight.

/** Control characters, and marks that are not seen but change what is. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: those are what it looks for.
const UNSEEN = /[\u0000-\u001f\u007f-\u009f\u061c\u180e\u200b-\u200f\u2028-\u202e\u2060-\u206f\ufeff]/g

/** One plain line of at most `length` characters; "" for what is no text. */
export const cleanText = (text: unknown, length: number): string =>
  (typeof text === 'string' || typeof text === 'number' ? String(text) : '')
    .slice(0, 20 * length)
    .replace(UNSEEN, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, length)

/** Cut with a sign that it was. */
export const shortened = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length - 1)}…` : text
