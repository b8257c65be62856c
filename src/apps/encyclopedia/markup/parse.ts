// The small markup of articles, read into plain data.

/** The key of a page: "Solar System" → "solar-system". */
export const subjectSlug = (text: string): string =>
  text
    .toLowerCase()
    .trim()
    .replace(/\s+/g, '-')
    .replace(/[^a-z0-9:_-]/g, '')
    .slice(0, 64)

interface LinkTarget {
  page: string
  /** The heading that the link leads to; "" for the top of the page. */
  section: string
  label: string
}

/** Reads what is between the double brackets: "bitcoin", "bitcoin|BSV", "bitcoin#forks BSV". */
export function linkTarget(inner: string): LinkTarget {
  const whole = inner.trim()
  const bar = whole.indexOf('|')
  let [target, label] = bar < 0 ? [whole, whole] : [whole.slice(0, bar).trim(), whole.slice(bar + 1).trim()]
  // Without a bar, a blank separates target and label only if there is a "#". "Solar System" stays
  // whole, but "bitcoin#forks BSV" splits into "bitcoin#forks" and "BSV".
  if (bar < 0 && target.includes('#') && target.includes(' ')) {
    const blank = target.indexOf(' ')
    ;[target, label] = [target.slice(0, blank), target.slice(blank).trim()]
  }
  const hash = target.indexOf('#')
  const [page, section] = hash < 0 ? [target, ''] : [target.slice(0, hash), target.slice(hash + 1)]
  if (bar < 0 && hash >= 0 && !/\s/.test(whole)) label = `${page} § ${section.replaceAll('-', ' ')}`
  return { page: subjectSlug(page), section, label }
}

type Mark = { kind: 'text' | 'code' | 'bold' | 'italic'; text: string }
export type Inline = Mark | ({ kind: 'link' } & LinkTarget)

/**
 * Bold is tried before italic. A single asterisk opens italics only if no word character or
 * asterisk comes before it, so "a*b*c" stays plain text.
 */
const MARKS = /`([^`]+)`|\*\*([^*]+)\*\*|(?<![*\w])\*([^*\n]+)\*(?!\w)/g

/**
 * Keeps the text between the marks as parts of its own; an empty line gives no parts.
 */
function marksOf(text: string): Mark[] {
  const marks: Mark[] = []
  let from = 0
  for (const found of text.matchAll(MARKS)) {
    if (found.index > from) marks.push({ kind: 'text', text: text.slice(from, found.index) })
    const [whole, code, bold, italic] = found
    marks.push(
      code !== undefined
        ? { kind: 'code', text: code }
        : bold !== undefined
          ? { kind: 'bold', text: bold }
          : { kind: 'italic', text: italic ?? '' },
    )
    from = found.index + whole.length
  }
  return from < text.length ? [...marks, { kind: 'text', text: text.slice(from) }] : marks
}

// A link can't contain the start of another link. Otherwise, a stranger could write a text that keeps this pattern busy
// for very long.
const LINK = /(\[\[(?:(?!\[\[)[^\]])+\]\])/

export const inlineOf = (line: string): Inline[] =>
  line.split(LINK).flatMap((part): Inline[] => {
    // The split keeps the links as parts, so each part is either one whole link or text without
    // one.
    const [, inner] = /^\[\[([^\]]+)\]\]$/.exec(part) ?? []
    return inner === undefined ? marksOf(part) : [{ kind: 'link', ...linkTarget(inner) }]
  })

export type Block =
  | { kind: 'heading'; level: 1 | 2 | 3; text: string; anchor: string }
  | { kind: 'gap' }
  | { kind: 'item' | 'quote' | 'paragraph'; content: Inline[]; number?: string }

const anchorOf = (heading: string): string => `sec-${subjectSlug(heading)}`

function headingIn(line: string): Block | null {
  const trimmed = line.trim()
  // Both sides need the same number of signs, so "== Intro ===" is no heading. The level is that
  // number less one: "####" gives 3.
  const [, equals, between] = /^(={2,4})(?!=)(.*)(?<!=)\1$/.exec(trimmed) ?? []
  const [, hashes, after] = /^(#{2,4})\s+(\S.*)$/.exec(trimmed) ?? []
  const text = (between ?? after)?.trim()
  // A heading with only blanks inside is not a heading; blocksOf goes on to try the other kinds.
  if (!text) return null
  const level = ((equals ?? hashes ?? '').length - 1) as 1 | 2 | 3
  return { kind: 'heading', level, text, anchor: anchorOf(text) }
}

export function blocksOf(text: string): Block[] {
  // "\r\n" comes first so that it counts as one break and leaves no gap. The other breaks are
  // split too, because a dot in the patterns below would not match them.
  return text.split(/\r\n|[\n\r\u2028\u2029]/).map((line): Block => {
    const heading = headingIn(line)
    if (heading) return heading
    if (!line.trim()) return { kind: 'gap' }
    // The blank after the bullet is required, which keeps "**bold** first" a paragraph.
    const [, bullet] = /^\s*[-*•]\s+(.*)$/.exec(line) ?? []
    if (bullet !== undefined) return { kind: 'item', content: inlineOf(bullet) }
    const [, number, item = ''] = /^\s*(\d+)[.)]\s+(.*)$/.exec(line) ?? []
    if (number) return { kind: 'item', number, content: inlineOf(item) }
    const [, quote] = /^\s*>\s?(.*)$/.exec(line) ?? []
    return quote !== undefined
      ? { kind: 'quote', content: inlineOf(quote) }
      : { kind: 'paragraph', content: inlineOf(line) }
  })
}

/** The pages that a text links to, each once. */
export const linkedPages = (text: string): string[] => {
  // LINK has exactly one group, so the split puts links at the odd places. Another capturing group
  // in it would break this.
  const links = text.split(LINK).filter((_, at) => at % 2 === 1)
  const found = links.map((link) => linkTarget(link.slice(2, -2)).page)
  // A link such as "[[#a]]" has an empty page and is dropped.
  return [...new Set(found.filter(Boolean))]
}
