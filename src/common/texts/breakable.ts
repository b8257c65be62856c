// Characters that can change how their neighbours look: the letters of Arabic, Burmese and similar scripts, marks such
// as accents, and invisible characters. The ranges also contain simpler scripts, such as Greek.
const JOINED = String.raw`\u0300-\u1cff\ua8e0-\uabff\ufb1d-\ufdff\ufe70-\ufefe\u{10800}-\u{11fff}\u{1e800}-\u{1efff}\p{M}\p{Cf}`
/** A word of `JOINED` characters. It may also contain others, but no more than nine in a row, and no blank. */
const WORD = new RegExp(String.raw`(?:[${JOINED}][^\s${JOINED}]{0,9})+`, 'gu')
const LONGEST = 300
/**
 * The piece of a word after which a break is inserted: 300 characters, or up to 330 if a mark would otherwise be
 * separated from its letter.
 */
const PART = /.{300,330}?(?<![\p{M}\p{Cf}])(?=[^\p{M}\p{Cf}])|.{330}(?=.)/gu
/** A very thin space. Arabic letters would join across a space without any width. */
const HAIR_SPACE = '\u200a'

/**
 * Inserts spaces into endless words of Arabic, Burmese and similar scripts. A stranger could freeze the app with such a
 * word, because the browser would work through the rest of it again for every line. `src/ui/jsx` does this for the text
 * of all components. Don't do it with text that is stored or sent.
 */
export const breakable = (text: string): string =>
  text.length > LONGEST
    ? text.replace(WORD, (word) => (word.length > LONGEST ? word.replace(PART, `$&${HAIR_SPACE}`) : word))
    : text
