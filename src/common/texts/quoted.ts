// Control characters, line ends, signs that turn the direction of writing or take no room, and letters that look like a blank.
// What belongs to what it stands behind stays: a joiner of two emoji, one in the scripts from Arabic to Sinhala, which write
// other letters without it, and the letters of a land's flag.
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

/** Words of a stranger on one line, cut with a sign that they were; "" when nothing of them can be seen. */
export function plainLine(text: string, longest: number): string {
  // Nobody waits for a book to be cleaned of which a line is shown.
  const line = [
    ...text
      .slice(0, 20 * longest)
      .replace(UNSEEN, ' ')
      .replace(PILED, '$1')
      .trim(),
  ]
  return line.length > longest ? `${line.slice(0, longest - 1).join('')}…` : line.join('')
}

/** Words of a stranger as they stand in a text of ours: in quotes that they cannot end, on one line. */
export const quoted = (text: string, longest = 160): string => `"${plainLine(text, longest).replaceAll('"', "'")}"`
