// One question from end to end: what is sent, the tools that run in between, and what comes back.
import { askAssistant, CAN, type Continuation } from './asking/ask.ts'
import type { ReplyHead } from './asking/reply.ts'
import type { ToolCall, ToolRun } from './conversation.ts'
import type { DetailKind, OwnWords } from './details/find.ts'
import { type DetailSwap, hideDetails, hideWhole, restoreDetails } from './details/stand-ins.ts'
import type { Outgoing } from './memory/outgoing.ts'
import type { ToolDeps } from './tools/deps.ts'

const TOOL_STEPS_MAX = 3

/**
 * Which kinds of private details each tool gets in their real form. The chain tool asks other servers, so it only gets
 * what the chain shows anyway.
 */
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

interface Answering {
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

/** Satoshis. */
interface Price {
  /** What the reader charges for the answer. */
  cost: number
  /** What left the wallet while the question was answered. This can include the price of earlier answers. */
  paid?: number
}

export async function answerQuestion({ outgoing, persona, secret, signal, ...hear }: Answering): Promise<Price> {
  const { messages, you } = outgoing
  let { swaps } = outgoing
  let cost = 0
  let paid = 0
  let more: Continuation | undefined

  const grown = (next: readonly DetailSwap[]) => {
    if (next !== swaps) hear.onSwaps(next)
    swaps = next
  }
  const hide = (text: string, also: Partial<OwnWords> = {}): string => {
    if (!secret) return text
    const hidden = hideDetails(text, swaps, { ...secret, ...also }, { said: swaps })
    grown(hidden.swaps)
    return hidden.text
  }
  /** Returns the function that hides what is private in this tool's result. */
  const hiding = (call: ToolCall, input: string): ToolDeps['hide'] => {
    if (!secret || input === call.input) return (text) => hide(text)
    if (call.name !== 'math')
      // The tool looked up something that is hidden, such as an address. Names and numbers in its result would give
      // that away, so hide them, too.
      return (text, isName) =>
        hide(text, {
          words: isName ? [...secret.words, text] : secret.words,
          own: [...secret.own, ...(text.match(/#\d+/g) ?? [])],
        })
    // The result of a sum with private figures would give them away, so hide it whole.
    const figures = swaps.filter(({ real }) => /\p{N}/u.test(real))
    if (restoreDetails(call.input, figures) === call.input) return (text) => hide(text)
    return (found) => {
      const { fake, swaps: next } = hideWhole(found.split(' = ').at(-1) ?? '', swaps)
      grown(next)
      return `${call.input} = ${fake}`
    }
  }

  for (;;) {
    let said = ''
    const end = await askAssistant({
      messages,
      persona,
      you,
      can: CAN,
      more,
      signal,
      mayPay: paid === 0,
      onPaid: (sats) => {
        paid += sats
      },
      onHead: (head) => hear.onHead(head, more === undefined),
      onPiece: (piece) => {
        said += piece
        hear.onPiece(piece)
      },
    })
    hear.onFree(end.free ?? null)
    cost += end.cost
    const steps = more?.steps ?? []
    if (!end.use || !end.more || steps.length === TOOL_STEPS_MAX) return { cost, ...(paid > 0 && { paid }) }

    const { name, input, at } = end.use
    const [{ runTool }, { toolDeps }] = await Promise.all([import('./tools/run-tool.ts'), import('./tools/deps.ts')])
    const real = inputFor(end.use, swaps)
    const result = await runTool({ name, input: real }, toolDeps(hiding(end.use, real)))
    hear.onPiece('\n\n')
    hear.onTool({ name, input, found: result })
    more = { token: end.more, steps: [...steps, { said: said.slice(0, at), result }] }
  }
}
