// Control characters, line ends, and signs that turn the direction of writing or take no room.
const UNSEEN = /[\p{Cc}\p{Cf}\p{Zl}\p{Zp}\s]+/gu

/** Words of a stranger as they stand in a text of ours: in quotes that they cannot end, on one line. */
export function quoted(text: string, longest = 160): string {
  const line = [...text.replace(UNSEEN, ' ').trim().replaceAll('"', "'")]
  return `"${line.length > longest ? `${line.slice(0, longest - 1).join('')}…` : line.join('')}"`
}
