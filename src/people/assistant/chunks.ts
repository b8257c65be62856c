// An answer cut where its pieces no longer change: at blank lines, and at fenced blocks. So only the last one is drawn anew while
// words arrive.

export interface Fence {
  language: string
  body: string
  /** Its end has arrived. */
  closed: boolean
}

export type Chunk = { text: string; fence?: undefined } | { text?: undefined; fence: Fence }

const OPENS = /^[ \t]*```[ \t]*([\w+#.-]*)[ \t]*$/
const CLOSES = /^[ \t]*```[ \t]*$/

export function chunksOf(answer: string): Chunk[] {
  const chunks: Chunk[] = []
  const lines = answer.replaceAll('\r\n', '\n').split('\n')
  let from = 0
  const endText = (at: number) => {
    if (at > from) chunks.push({ text: lines.slice(from, at).join('\n') })
  }
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? ''
    const opening = line.includes('```') ? OPENS.exec(line) : null
    if (opening) {
      endText(at)
      const end = lines.findIndex((later, index) => index > at && CLOSES.test(later))
      const closed = end >= 0
      const last = closed ? end : lines.length
      chunks.push({ fence: { language: opening[1] ?? '', body: lines.slice(at + 1, last).join('\n'), closed } })
      at = last
      from = last + 1
    } else if (line.trim() === '') {
      endText(at)
      from = at + 1
    }
  }
  endText(lines.length)
  return chunks
}
