// Control characters, line ends, signs that turn the direction of writing or take no room, and letters that look like a blank.
// What joins two emoji into one stays.
const JOINER = String.raw`(?<=[\p{Extended_Pictographic}\p{Emoji_Modifier}\ufe0f])\u200d(?=\p{Extended_Pictographic})`
const UNSEEN = new RegExp(
  String.raw`(?:(?!${JOINER})[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\s\u034f\u115f\u1160\u2800\u3164\uffa0])+`,
  'gu',
)
/** Accents piled so high that they cover the lines above. */
const PILED = /(\p{M}{2})\p{M}+/gu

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
