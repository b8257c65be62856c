// `plainLine` removes control characters, line ends, blanks of every kind, and characters that are invisible or reverse
// the direction of writing. These stay, because they belong to what comes before them: a joiner between two emoji, a
// joiner in the scripts from Arabic to Sinhala, where words are spelt differently without it, and the letters in the
// flag of a region.
const BELONGS = [
  String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}\ufe0f])\u200d(?=\p{Extended_Pictographic})`,
  String.raw`(?<=(?=[\p{L}\p{M}])[\u0600-\u0dff])[\u200c\u200d]`,
  String.raw`(?<=\u{1f3f4}[\u{e0030}-\u{e007a}]{0,6})[\u{e0030}-\u{e007f}]`,
].join('|')
const UNSEEN = new RegExp(
  String.raw`(?:(?!${BELONGS})[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\s\u034f\u115f\u1160\u2800\u3164\uffa0])+`,
  'gu',
)
/** Accents piled so high that they cover the lines above. A letter of Burmese, Tibetan or Hebrew bears up to four. */
const PILED = /([\u0300-\u036f]{2}|\p{Mn}{4})[\p{Mn}\p{Me}]+/gu

/** A stranger's words on one line, ending in "…" if they were cut; "" if nothing of them can be seen. */
export function plainLine(text: string, longest: number): string {
  // Clean only the beginning: nobody should wait for a whole book when one line of it is shown.
  const line = [
    ...text
      .slice(0, 20 * longest)
      .replace(UNSEEN, ' ')
      .replace(PILED, '$1')
      .trim(),
  ]
  return line.length > longest ? `${line.slice(0, longest - 1).join('')}…` : line.join('')
}

/** A stranger's words inside a text of ours: on one line, and in quotes that they cannot end. */
export const quoted = (text: string, longest = 160): string => `"${plainLine(text, longest).replaceAll('"', "'")}"`
