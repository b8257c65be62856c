// Sends one request for an answer: signs it, pays the reader if it asks for money, and reads the answer as it streams
// in.
import { jsonPost, readAnswer } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import type { ChatMessage, Remembered } from '../memory/outgoing.ts'
import { AssistantError, type Hearing, type ReplyEnd, readReply } from './reply.ts'
import { signAssistantRecord } from './signing.ts'
import { reportsTaken, settleTab } from './tab.ts'

/** What this app can do for the assistant: show drawings ("draw", "blender"), and run tools (the others). */
export const CAN = ['draw', 'blender', 'math', 'chain', 'dravo'] as const

/** What the reader needs to go on with an answer that stopped for a tool. */
export interface Continuation {
  token: string
  /**
   * One for each tool that has run, the oldest first: what the assistant wrote just before, and what the tool found.
   */
  steps: { said: string; result: string }[]
}

interface Question extends Hearing {
  messages: ChatMessage[]
  persona: string
  you?: Remembered
  can?: readonly string[]
  more?: Continuation
  signal: AbortSignal
  /** False after a payment: one question pays at most once, whatever the reader asks for. */
  mayPay: boolean
  onPaid: (sats: number) => void
}

async function post({ messages, persona, you, can = [], more, signal }: Question): Promise<Response> {
  const record = await signAssistantRecord({
    p: 'oramel-chat',
    messages,
    persona,
    ...(you && { you }),
    ...(can.length > 0 && { can }),
    ...(more && { more }),
  })
  return readerFetch('/api/oramel/chat', { ...jsonPost(record), signal }).catch(() => {
    signal.throwIfAborted()
    throw new AssistantError('Oramel could not be reached; check the connection and try again.', { down: true })
  })
}

/**
 * Asks for an answer. If the reader first wants to be paid for earlier answers, pays once and asks again. `tab` is only
 * set if the bill came at the end of the answer: how much is still owed, or 0 if the bill was out of date.
 */
export async function askAssistant(question: Question): Promise<ReplyEnd & { tab?: number }> {
  const { persona, signal } = question
  let { mayPay } = question
  for (;;) {
    const reports = reportsTaken()
    const answer = await post(question)
    if (answer.headers.get('content-type')?.includes('ndjson') && answer.body) {
      const end = await readReply(answer.body, question, signal)
      if (!mayPay || !Array.isArray(end.payTo) || end.payTo.length === 0) return end
      return { ...end, tab: (await settleTab(end.payTo, persona, reports, question)) ?? 0 }
    }
    const { status, body } = await readAnswer(answer)
    if (status === 402 && body.payTo && mayPay) {
      // null means that nothing was paid now, so this question may still pay if the reader asks for money again.
      mayPay = (await settleTab(body.payTo, persona, reports, question)) === null
      continue
    }
    throw new AssistantError(String(body.error || `Oramel said ${status}.`), {
      status,
      busy: status === 429,
      down: body.down === true,
    })
  }
}
