// An answer as it streams in: one JSON object a line.

import { pick } from '#common/json.ts'
import { anything, listOf, maybe, number, or, type Read, readAs, record, text, words } from '#common/shape.ts'
import { AnswerPage } from '../conversation.ts'

/** Why a question failed; the message is for the user. */
export class AssistantError extends Error {
  override readonly name = 'AssistantError'
  /** Whether too many people are asking at once. */
  readonly busy: boolean
  /** Whether the assistant can't be reached, or stopped partway. */
  readonly down: boolean
  /** The HTTP status with which the reader refused; 0 for any other failure. */
  readonly status: number

  constructor(message: string, { busy = false, down = false, status = 0 } = {}) {
    super(message)
    this.busy = busy
    this.down = down
    this.status = status
  }
}

const ReplyHead = record({ pages: listOf(AnswerPage), free: maybe(number) })
export type ReplyHead = Read<typeof ReplyHead>

const ReplyEnd = record({
  /** Free answers left today. */
  free: maybe(number),
  /** What this request costs, in satoshis. */
  cost: or(number, 0),
  /** If the answer stopped for a tool: what to run, and where the call begins in the text that this request brought. */
  use: maybe(record({ name: text, input: text, at: or(number, 0) })),
  /** Identifies this answer. Sent back with the tool's result, it makes the reader go on with the answer. */
  more: maybe(words),
  /** The reader's bill for what is owed now. */
  payTo: anything,
})
export type ReplyEnd = Read<typeof ReplyEnd>

export interface Hearing {
  onHead: (head: ReplyHead) => void
  onPiece: (piece: string) => void
}

const stopped = () => new AssistantError('The answer stopped partway; try again.', { down: true })

/** The complete lines of a stream. Whatever comes after the last line break is dropped. */
async function* linesOf(body: ReadableStream<Uint8Array>, signal: AbortSignal): AsyncGenerator<string> {
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let rest = ''
  try {
    for (;;) {
      const { done, value } = await reader.read().catch(() => {
        signal.throwIfAborted()
        throw stopped()
      })
      if (done) return
      const lines = (rest + decoder.decode(value, { stream: true })).split('\n')
      rest = lines.pop() ?? ''
      yield* lines.filter((line) => line.trim() !== '')
    }
  } finally {
    void reader.cancel().catch(() => {})
  }
}

/** Reads an answer to its end. */
export async function readReply(
  body: ReadableStream<Uint8Array>,
  { onHead, onPiece }: Hearing,
  signal: AbortSignal,
): Promise<ReplyEnd> {
  let isHead = true
  let end: ReplyEnd | null = null
  for await (const text of linesOf(body, signal)) {
    const line: unknown = JSON.parse(text)
    const piece = pick(line, 's')
    const error = pick(line, 'error')
    if (isHead) {
      isHead = false
      onHead(readAs(ReplyHead, line) ?? { pages: [] })
    } else if (typeof piece === 'string') onPiece(piece)
    else if (error) throw new AssistantError(String(error), { busy: !!pick(line, 'busy'), down: !!pick(line, 'down') })
    else end = readAs(ReplyEnd, line) ?? end
  }
  if (!end) throw stopped()
  return end
}
