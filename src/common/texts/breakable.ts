// Letters from Hebrew and Arabic to Burmese, and marks on any letter: how one looks depends on those beside it.
const JOINED = String.raw`\u0300-\u1cff\ua8e0-\uabff\ufb1d-\ufdff\ufe70-\ufefe\u{10800}-\u{11fff}\u{1e800}-\u{1efff}`
/** Other signs between them don't end a word. */
const WORD = new RegExp(String.raw`(?:[${JOINED}][^\s\u200b${JOINED}]{0,9})+`, 'gu')
const LONGEST = 300
const PART = new RegExp(`.{${LONGEST}}(?=.)`, 'gu')

/**
 * Gives endless words of such letters places to break. Nobody writes them, but strangers send them: for each line the browser would set
 * the whole rest again, and the page would stand still for a minute.
 */
export const breakable = (text: string): string =>
  text.length > LONGEST
    ? text.replace(WORD, (word) => (word.length > LONGEST ? word.replace(PART, '$&\u200b') : word))
    : text
