// Marks inside a line: code, bold, italic, links and citations.

export type Mark =
  | { kind: 'text'; text: string }
  | { kind: 'code'; text: string }
  | { kind: 'bold' | 'italic'; inside: Mark[] }
  | { kind: 'link'; address: string; inside: Mark[] }
  /** The number of a page that the answer is based on. */
  | { kind: 'cite'; page: number }

const PATTERN = new RegExp(
  [
    '`(?<code>[^`\\n]+)`',
    '\\*\\*(?<bold>[^*]+)\\*\\*|__(?<bold2>[^_]+)__',
    '\\*(?<italic>[^*]+)\\*|(?<!\\w)_(?<italic2>[^_]+)_(?!\\w)',
    '\\[(?<label>[^\\]\\n]{1,300})\\]\\((?<address>https?://[^\\s)]+)\\)',
    '\\b(?<bare>https?://[^\\s<>()]*[^\\s<>().,;:!?\'"])',
    '\\[(?<cite>\\d{1,2})\\](?!\\()',
  ].join('|'),
  'gi',
)

const IS_ADDRESS = /^https?:\/\/[^\s<>"'`]+$/i

function markOf(groups: Readonly<Record<string, string | undefined>>, pages: number): Mark | null {
  const { code, cite, label, bare } = groups
  const bold = groups.bold ?? groups.bold2
  const italic = groups.italic ?? groups.italic2
  if (code) return { kind: 'code', text: code }
  if (bold) return { kind: 'bold', inside: marksOf(bold, pages) }
  if (italic) return { kind: 'italic', inside: marksOf(italic, pages) }
  if (cite) return Number(cite) >= 1 && Number(cite) <= pages ? { kind: 'cite', page: Number(cite) } : null
  const address = groups.address ?? bare ?? ''
  if (!IS_ADDRESS.test(address)) return null
  // The label stays plain text, because a link inside a link would lead nowhere.
  return { kind: 'link', address, inside: [{ kind: 'text', text: label ?? address }] }
}

/** `pages` is how many pages the answer is based on. */
export function marksOf(line: string, pages: number): Mark[] {
  const marks: Mark[] = []
  let from = 0
  for (const match of line.matchAll(PATTERN)) {
    const mark = markOf(match.groups ?? {}, pages)
    if (!mark) continue
    if (match.index > from) marks.push({ kind: 'text', text: line.slice(from, match.index) })
    marks.push(mark)
    from = match.index + match[0].length
  }
  if (from < line.length) marks.push({ kind: 'text', text: line.slice(from) })
  return marks
}
