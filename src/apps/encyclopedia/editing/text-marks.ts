// What the editor's buttons do to the text and its selection.
import { subjectSlug } from '../markup/parse.ts'

export interface Selected {
  text: string
  from: number
  to: number
}

const put = ({ text, from, to }: Selected, said: string): string => text.slice(0, from) + said + text.slice(to)

/** Puts `mark` around the selected words, or around "text" if nothing is selected. */
export function wrapped(selected: Selected, mark: string): Selected {
  const words = selected.text.slice(selected.from, selected.to) || 'text'
  const from = selected.from + mark.length
  return { text: put(selected, mark + words + mark), from, to: from + words.length }
}

/** Puts the line with the caret between `before` and `after`. */
export function marked({ text, from }: Selected, before: string, after = ''): Selected {
  const start = text.lastIndexOf('\n', from - 1) + 1
  const end = text.indexOf('\n', from) < 0 ? text.length : text.indexOf('\n', from)
  const line = before + text.slice(start, end) + after
  const caret = start + line.length
  return { text: text.slice(0, start) + line + text.slice(end), from: caret, to: caret }
}

/** Turns the selected words into a link to a page. */
export function linked(selected: Selected, page: string): Selected {
  const words = selected.text.slice(selected.from, selected.to).trim()
  const link = subjectSlug(words) === page ? `[[${words}]]` : `[[${page}|${words}]]`
  const caret = selected.from + link.length
  return { text: put(selected, link), from: caret, to: caret }
}

/** What the user has typed after "[[", in lower case; null if they are not typing a link. */
export function typedLink({ text, from }: Selected): string | null {
  const before = text.slice(0, from)
  const open = before.lastIndexOf('[[')
  const term = open < 0 ? ']]' : before.slice(open + 2)
  return term.includes(']]') || term.includes('\n') ? null : term.toLowerCase()
}

/** Completes the link being typed with a page from the list. */
export function completed({ text, from }: Selected, page: string): Selected {
  const open = text.slice(0, from).lastIndexOf('[[')
  const link = `[[${page}]]`
  return { text: text.slice(0, open) + link + text.slice(from), from: open + link.length, to: open + link.length }
}

/** Up to eight pages that match what is being typed. */
export const pagesFor = (term: string, written: readonly string[]): string[] => {
  const wanted = term.split(/[|#]/)[0]?.trim().replace(/\s+/g, '-') ?? ''
  return written.filter((page) => page.includes(wanted)).slice(0, 8)
}
