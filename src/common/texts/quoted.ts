// `plainLine` puts a blank in the place of line ends, control characters, and characters that are invisible or reverse
// the direction of writing. Some invisible characters stay, because the text would be wrong without them: those that
// join two emoji, those that belong to the spelling of scripts from Arabic to Sinhala, and those in the flags of
// regions.
const BELONGS = [
  String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}\ufe0f])\u200d(?=\p{Extended_Pictographic})`,
  String.raw`(?<=(?=[\p{L}\p{M}])[\u0600-\u0dff])[\u200c\u200d]`,
  String.raw`(?<=\u{1f3f4}[\u{e0030}-\u{e007a}]{0,6})[\u{e0030}-\u{e007f}]`,
].join('|')
const UNSEEN = new RegExp(
  String.raw`(?:(?!${BELONGS})[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\s\u034f\u115f\u1160\u2800\u3164\uffa0])+`,
  'gu',
)
/** Signs that are invisible alone. Most of them only choose how the character before them looks. */
const ALONE = /(?<!\S)\p{Default_Ignorable_Code_Point}+/gu
/**
 * Strangers can put so many marks on one letter that they cover the lines above. So a letter keeps only its first two
 * accents, or its first four marks in other scripts.
 */
const PILED = /([\u0300-\u036f]{2}|\p{Mn}{4})[\p{Mn}\p{Me}]+/gu

/**
 * Returns a stranger's text on one line. If it is longer than `longest`, it ends in "…". Returns "" if none of its
 * characters can be seen.
 */
export function plainLine(text: string, longest: number): string {
  // Clean only the beginning: nobody should wait for a whole book when one line of it is shown.
  const line = [
    ...text
      .slice(0, 20 * longest)
      .replace(UNSEEN, ' ')
      .replace(ALONE, '')
      .replace(PILED, '$1')
      .trim(),
  ]
  return line.length > longest ? `${line.slice(0, longest - 1).join('')}…` : line.join('')
}

/**
 * Puts a stranger's text in quotes, on one line, for use inside a sentence of the app. Quotes in the text itself are
 * replaced, so that it can't end the quotation early.
 */
export const quoted = (text: string, longest = 160): string => `"${plainLine(text, longest).replaceAll('"', "'")}"`
