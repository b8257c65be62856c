// Words of strangers inside our own sentences: they must neither break a line, nor turn the writing round, nor push the rest
// out of sight.

/** Control characters, marks that are not seen but change what is, and letters that look like a blank. */
const UNSEEN = /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\u115f\u1160\u2800\u3164\uffa0]|\u034f/gu
/** Accents piled so high that they cover the lines above. */
const PILED = /(\p{M}{2})\p{M}+/gu

/** One plain line of at most `length` characters; "" for what is no text. */
export const cleanText = (text: unknown, length: number): string =>
  (typeof text === 'string' || typeof text === 'number' ? String(text) : '')
    .slice(0, 20 * length)
    .replace(UNSEEN, ' ')
    .replace(PILED, '$1')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, length)

/** Cut with a sign that it was. */
export const shortened = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length - 1)}…` : text
