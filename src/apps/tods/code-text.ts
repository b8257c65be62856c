// Colours tags, keywords, strings, numbers and comments in the workshop's editor. It can mistake one for another, which
// does no harm.

type CodeKind = 'comment' | 'text' | 'tag' | 'word' | 'number'
type CodePiece = readonly [text: string, kind: CodeKind | null]

const PIECES: readonly (readonly [CodeKind, RegExp])[] = [
  ['comment', /<!--.*?-->|\/\*.*?\*\/|(?<=^|\s)\/\/[^\n]*/],
  ['tag', /<\/?[a-z][\w-]*|\/?>/],
  ['text', /"[^"\n]*"|'[^'\n]*'|`[^`]*`/],
  ['word', /\b(?:async|await|const|else|for|function|if|let|new|null|return|true|false|while)\b/],
  ['number', /#[0-9a-f]{3,8}\b|\b\d[\d.]*(?:px|rem|em|vh|vw|%)?/],
]
const ALL = new RegExp(PIECES.map(([kind, { source }]) => `(?<${kind}>${source})`).join('|'), 'gs')

/**
 * How many characters are coloured. A longer text could block the page: for each comment that is never closed, all of
 * the text after it is searched.
 */
const COLOURED_MAX = 100_000

export function codePieces(code: string): CodePiece[] {
  const pieces: CodePiece[] = []
  let end = 0
  for (const match of code.slice(0, COLOURED_MAX).matchAll(ALL)) {
    if (match.index > end) pieces.push([code.slice(end, match.index), null])
    const kind = PIECES.find(([name]) => match.groups?.[name] !== undefined)?.[0] ?? null
    pieces.push([match[0], kind])
    end = match.index + match[0].length
  }
  if (end < code.length) pieces.push([code.slice(end), null])
  return pieces
}
