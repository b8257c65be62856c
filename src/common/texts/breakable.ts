// Characters that may change how the letters beside them look: those of Arabic, Burmese and other scripts around them,
// marks on any letter, and characters that nobody sees.
const JOINED = String.raw`\u0300-\u1cff\ua8e0-\uabff\ufb1d-\ufdff\ufe70-\ufefe\u{10800}-\u{11fff}\u{1e800}-\u{1efff}\p{M}\p{Cf}`
/** A word of such characters. Up to nine others between two of them don't end it, unless one is a blank. */
const WORD = new RegExp(String.raw`(?:[${JOINED}][^\s${JOINED}]{0,9})+`, 'gu')
const LONGEST = 300
/** `LONGEST` characters, and up to 30 more if the break would otherwise tear a mark from its letter. */
const PART = /.{300,330}?(?<![\p{M}\p{Cf}])(?=[^\p{M}\p{Cf}])|.{330}(?=.)/gu
/** Arabic letters join across a space without any width, so this one has some: a hair's. */
const HAIR_SPACE = '\u200a'

/**
 * Gives endless words of such letters places to break. Strangers send them to hold up the app: for each line, the
 * browser would shape the whole rest of the word again. Use this only for text that is shown: see `src/ui/jsx`.
 */
export const breakable = (text: string): string =>
  text.length > LONGEST
    ? text.replace(WORD, (word) => (word.length > LONGEST ? word.replace(PART, `$&${HAIR_SPACE}`) : word))
    : text
