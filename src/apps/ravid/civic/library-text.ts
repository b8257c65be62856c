// The text of a page in the library: headings, paragraphs, lists, and links to other pages.

export type Words = readonly (string | { readonly page: string; readonly label: string })[]
export type Block = { heading: string; large: boolean } | { paragraph: Words } | { list: readonly Words[] }

const HEADING = /^(={2,4})(.+)\1$/
const ITEM = /^[-*]\s+(.*)$/
const LINK = /\[\[([^[\]|]+)(?:\|([^[\]]*))?\]\]/

/** Returns the name under which the library stores a page: "Salt road#Wells" becomes "salt-road". */
const pageSlug = (title: string): string =>
  title
    .replace(/#.*$/s, '')
    .trim()
    .toLowerCase()
    .replace(/\s+/g, '-')
    .replace(/[^a-z0-9:_-]/g, '')
    .slice(0, 64)

/** `split` returns three parts for each link: the text before it, its page, and its label. */
function wordsOf(text: string): Words {
  const parts = text.split(new RegExp(LINK, 'g'))
  return parts.flatMap((part = '', at): Words => {
    if (at % 3 === 0) return part ? [part] : []
    if (at % 3 === 2) return []
    return [{ page: pageSlug(part), label: parts[at + 1]?.trim() || part.trim() }]
  })
}

export function libraryBlocks(text: string): Block[] {
  const blocks: Block[] = []
  let lines: string[] = []
  let items: string[] = []
  const close = () => {
    if (lines.length > 0) blocks.push({ paragraph: wordsOf(lines.join(' ')) })
    if (items.length > 0) blocks.push({ list: items.map(wordsOf) })
    lines = []
    items = []
  }
  for (const line of text.split('\n').map((one) => one.trim())) {
    const [, marks, inner] = HEADING.exec(line) ?? []
    const heading = inner?.trim()
    const [, item] = ITEM.exec(line) ?? []
    if (!line || heading) close()
    if (heading) blocks.push({ heading, large: marks?.length === 2 })
    else if (item !== undefined) {
      if (lines.length > 0) close()
      items.push(item)
    } else if (line) {
      if (items.length > 0) close()
      lines.push(line)
    }
  }
  close()
  return blocks
}
