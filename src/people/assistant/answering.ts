// One question from end to end: what is sent, the tools that run in between, and what comes back.
import { askAssistant, CAN, type Continuation } from './asking/ask.ts'
import type { ReplyHead } from './asking/reply.ts'
import type { ToolCall, ToolRun } from './conversation.ts'
import type { DetailKind, OwnWords } from './details/find.ts'
import { type DetailSwap, hideDetails, restoreDetails } from './details/stand-ins.ts'
import type { Outgoing } from './memory/outgoing.ts'

const TOOL_STEPS_MAX = 3

/** Which real details each tool gets. What it asks of others carries none of them but what the chain shows anyway. */
const PUT_BACK: Readonly<Record<string, (kind: DetailKind) => boolean>> = {
  math: () => true,
  chain: (kind) => kind === 'bsv' || kind === 'number' || kind === 'cash',
}

const inputFor = ({ name, input }: ToolCall, swaps: readonly DetailSwap[]): string => {
  const isPutBack = Object.hasOwn(PUT_BACK, name) ? PUT_BACK[name] : undefined
  return isPutBack
    ? restoreDetails(
        input,
        swaps.filter(({ kind }) => isPutBack(kind)),
      )
    : input
}

export interface Answering {
  outgoing: Outgoing
  persona: string
  /** What must be hidden in the results of tools; null when the user hides nothing. */
  secret: OwnWords | null
  signal: AbortSignal
  onHead: (head: ReplyHead, isFirst: boolean) => void
  onPiece: (piece: string) => void
  onTool: (run: ToolRun) => void
  onSwaps: (swaps: readonly DetailSwap[]) => void
  onFree: (free: number | null) => void
}

/** Answers what it cost in satoshis. */
export async function answerQuestion({ outgoing, persona, secret, signal, ...hear }: Answering): Promise<number> {
  const { messages, you } = outgoing
  let { swaps } = outgoing
  let cost = 0
  let more: Continuation | undefined

  const hide = (text: string): string => {
    if (!secret) return text
    // Stand-ins in it are put back first: else they would be hidden as details themselves.
    const hidden = hideDetails(restoreDetails(text, swaps), swaps, secret)
    if (hidden.swaps !== swaps) hear.onSwaps(hidden.swaps)
    swaps = hidden.swaps
    return hidden.text
  }

  for (;;) {
    let said = ''
    const end = await askAssistant({
      ...{ messages, persona, you, can: CAN, more, signal },
      onHead: (head) => hear.onHead(head, more === undefined),
      onPiece: (piece) => {
        said += piece
        hear.onPiece(piece)
      },
    })
    hear.onFree(end.free ?? null)
    cost += end.cost
    const steps = more?.steps ?? []
    if (!end.use || !end.more || steps.length === TOOL_STEPS_MAX) return cost

    const { name, input, at } = end.use
    const [{ runTool }, { toolDeps }] = await Promise.all([import('./tools/run-tool.ts'), import('./tools/deps.ts')])
    const result = await runTool({ name, input: inputFor(end.use, swaps) }, toolDeps(hide))
    hear.onPiece('\n\n')
    hear.onTool({ name, input, found: result })
    more = { token: end.more, steps: [...steps, { said: said.slice(0, at), result }] }
  }
}
