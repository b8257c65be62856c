// Cleans words of strangers that appear inside our own sentences. They must not break a line, reverse the direction of
// the writing or push the rest out of sight.

/** Control characters, invisible marks that change what is around them, and letters that look like a space. */
const UNSEEN = /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\u115f\u1160\u2800\u3164\uffa0]|\u034f/gu
/** Accents piled so high that they cover the lines above. */
const PILED = /(\p{M}{2})\p{M}+/gu

/** One plain line of at most `length` characters. Returns "" for anything but a text or a number. */
export const cleanText = (text: unknown, length: number): string =>
  (typeof text === 'string' || typeof text === 'number' ? String(text) : '')
    .slice(0, 20 * length)
    .replace(UNSEEN, ' ')
    .replace(PILED, '$1')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, length)

/** Cuts a text that is too long, and ends it with "…". */
export const shortened = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length - 1)}…` : text
