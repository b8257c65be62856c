// Reads the assistant's dialect of Markdown: the headings, lists and other blocks of a text without blank lines.

interface ListItem {
  text: string
  /** Whether the item is indented at least two characters further than the first one. */
  deep: boolean
}

export type Block =
  | { kind: 'heading'; level: 1 | 2 | 3; text: string }
  | { kind: 'rule' }
  | { kind: 'quote'; text: string }
  | { kind: 'table'; head: string[]; rows: string[][] }
  /** `start` is the number of the first item; null for a list without numbers. */
  | { kind: 'list'; start: number | null; items: ListItem[] }
  | { kind: 'paragraph'; text: string }

const HEADING = /^\s*(#{1,4})\s+(.*)$/
const RULE = /^\s*([-*_])(?:[ \t]*\1){2}[-*_ \t]*$/
const QUOTE = /^\s*> ?/
const SEPARATOR = /^\|?\s*:?-{2,}:?\s*(?:\|\s*:?-{2,}:?\s*)+\|?$/
const ITEM = /^(\s*)(?:[-*+]|(\d{1,3})[.)])\s+(.*)$/

const cellsOf = (line: string): string[] =>
  line
    .trim()
    .replace(/^\||\|$/g, '')
    .split('|')
    .map((cell) => cell.trim())

/**
 * Reads the heading, list or other block that begins at a line; null for a line of a paragraph. `length` is how many
 * lines the block has.
 */
function blockAt(lines: readonly string[], at: number): { block: Block; length: number } | null {
  const line = lines[at] ?? ''
  const run = (fits: (line: string) => boolean) => {
    const end = lines.findIndex((later, index) => index >= at && !fits(later))
    return lines.slice(at, end < 0 ? lines.length : end)
  }
  const heading = HEADING.exec(line)
  if (heading) {
    const level = Math.min(3, heading[1]?.length ?? 3) as 1 | 2 | 3
    return { block: { kind: 'heading', level, text: heading[2] ?? '' }, length: 1 }
  }
  if (RULE.test(line)) return { block: { kind: 'rule' }, length: 1 }
  if (QUOTE.test(line)) {
    const quoted = run((later) => QUOTE.test(later))
    const text = quoted.map((later) => later.replace(QUOTE, '')).join('\n')
    return { block: { kind: 'quote', text }, length: quoted.length }
  }
  if (line.includes('|') && SEPARATOR.test((lines[at + 1] ?? '').trim())) {
    const [head = '', , ...rows] = run((later) => later.includes('|'))
    const names = cellsOf(head)
    const rowOf = (row: string) => {
      const cells = cellsOf(row)
      return names.map((_, column) => cells[column] ?? '')
    }
    return { block: { kind: 'table', head: names, rows: rows.map(rowOf) }, length: rows.length + 2 }
  }
  return listAt(lines, at)
}

function listAt(lines: readonly string[], at: number): { block: Block; length: number } | null {
  const first = ITEM.exec(lines[at] ?? '')
  if (!first) return null
  const indent = first[1]?.length ?? 0
  const items: ListItem[] = []
  let length = 0
  for (const line of lines.slice(at)) {
    const item = ITEM.exec(line)
    const last = items.at(-1)
    if (item) items.push({ text: item[3] ?? '', deep: (item[1]?.length ?? 0) > indent + 1 })
    else if (last && /^\s{2}/.test(line)) last.text += ` ${line.trim()}`
    else break
    length++
  }
  return { block: { kind: 'list', start: first[2] ? Number(first[2]) : null, items }, length }
}

/** The blocks of a text without blank lines and fences, such as `chunksOf` returns. */
export function blocksOf(text: string): Block[] {
  const lines = text.split('\n')
  const blocks: Block[] = []
  let paragraph: string[] = []
  const endParagraph = () => {
    if (paragraph.length > 0) blocks.push({ kind: 'paragraph', text: paragraph.join('\n') })
    paragraph = []
  }
  for (let at = 0; at < lines.length; ) {
    const found = blockAt(lines, at)
    // A line such as "---" or "***" right below a line of text belongs to the paragraph.
    if (found && !(found.block.kind === 'rule' && paragraph.length > 0)) {
      endParagraph()
      blocks.push(found.block)
      at += found.length
    } else {
      paragraph.push(lines[at] ?? '')
      at++
    }
  }
  endParagraph()
  return blocks
}
