// Cuts an answer at blank lines and around fenced blocks. While words arrive, only the last part changes, so the texts
// before it are not drawn again.

export interface Fence {
  language: string
  body: string
  /** Whether the end of the block has arrived. */
  closed: boolean
}

type Chunk = { text: string; fence?: undefined } | { text?: undefined; fence: Fence }

/** The language that a line names when it opens a fenced block; "" if it names none, null if it opens no block. */
const openedBy = (line: string): string | null => {
  const sign = line.includes('```') ? line.trim() : ''
  const language = sign.slice(3).trim()
  return sign.startsWith('```') && !/[^\w+#.-]/.test(language) ? language : null
}

/** Returns the line that closes a fenced block, or the number of lines if none does. */
function endOfFence(lines: readonly string[], opening: number): number {
  let at = opening + 1
  while (at < lines.length && lines[at]?.trim() !== '```') at++
  return at
}

export function chunksOf(answer: string): Chunk[] {
  const chunks: Chunk[] = []
  const lines = answer.replaceAll('\r\n', '\n').split('\n')
  let from = 0
  const endText = (at: number) => {
    if (at > from) chunks.push({ text: lines.slice(from, at).join('\n') })
  }
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? ''
    const language = openedBy(line)
    if (language !== null) {
      endText(at)
      const last = endOfFence(lines, at)
      const body = lines.slice(at + 1, last).join('\n')
      chunks.push({ fence: { language, body, closed: last < lines.length } })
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

/** An answer without its tool calls. */
export function stripToolBlocks(answer: string): string {
  const lines = answer.split('\n')
  const kept: string[] = []
  for (let at = 0; at < lines.length; at++) {
    const line = lines[at] ?? ''
    const isCall = openedBy(line) === 'use'
    const end = isCall ? endOfFence(lines, at) : at
    // This call has no end, so the rest of the answer is kept as text.
    if (end === lines.length) return tidy([...kept, ...lines.slice(at)])
    if (!isCall) kept.push(line)
    at = end
  }
  return tidy(kept)
}

const tidy = (lines: readonly string[]): string =>
  lines
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
