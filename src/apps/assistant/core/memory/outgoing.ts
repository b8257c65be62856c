// What one question sends: the conversation so far, and what the assistant may remember of earlier ones.
import { stripToolBlocks } from '../chunks.ts'
import type { Convo, Turn } from '../conversation.ts'
import { type OwnWords, parseWordList } from '../details/find.ts'
import { type DetailSwap, hideDetails, restoreDetails } from '../details/stand-ins.ts'
import type { Profile } from './profile.ts'

export interface ChatMessage {
  role: 'user' | 'assistant'
  content: string
}

interface Exchange {
  q: string
  a: string
}

/** What the assistant may know about the user. */
export interface Remembered {
  note?: string
  before?: Exchange[]
}

export interface Outgoing {
  messages: ChatMessage[]
  you: Remembered | undefined
  swaps: readonly DetailSwap[]
  /** The question as it is sent. */
  sent: string
  /** How many details of the question are hidden. */
  hidden: number
}

const EARLIER_SENT = 4
const MESSAGES_SENT = 40
const CUT = { q: 240, a: 480 }

const isAnswered = ({ a, err }: Turn): boolean => a !== '' && !err

/**
 * Returns one question and its answer from each of the newest other conversations with the same personality: the last
 * that was answered. The answers still contain the stand-ins of their conversation.
 */
export function earlierExchanges(
  convos: readonly Convo[],
  { id, persona }: Pick<Convo, 'id' | 'persona'>,
): (Exchange & Pick<Convo, 'swaps'>)[] {
  return convos
    .filter((convo) => convo.id !== id && convo.persona === persona)
    .sort((a, b) => b.t - a.t)
    .flatMap(({ said, swaps }) => {
      const last = said.findLast(isAnswered)
      return last ? { q: last.q, a: last.a, swaps } : []
    })
    .slice(0, EARLIER_SENT)
}

/**
 * The last messages of the conversation, without questions that failed or got no answer, and then the new question. The
 * answers still have their stand-ins.
 */
function conversationMessages({ said }: Pick<Convo, 'said'>, question: string): ChatMessage[] {
  const before = said.filter(isAnswered).flatMap(({ q, a }): ChatMessage[] => {
    const answer = stripToolBlocks(a)
    return answer
      ? [
          { role: 'user', content: q },
          { role: 'assistant', content: answer },
        ]
      : []
  })
  return [...before, { role: 'user' as const, content: question }].slice(-MESSAGES_SENT)
}

/** What is private besides the usual patterns: the words in the profile, and the user's own numbers. */
export const privateWords = ({ words }: Profile, own: readonly string[]): OwnWords => ({
  words: parseWordList(words),
  own,
})

export function buildOutgoing(
  convo: Convo,
  question: string,
  { profile, convos, own }: { profile: Profile; convos: readonly Convo[]; own: readonly string[] },
): Outgoing {
  let { swaps } = convo
  const secret = privateWords(profile, own)
  let found = 0
  const leaving = (text: string, said?: readonly DetailSwap[]): string => {
    if (!profile.hide) return said ? restoreDetails(text, said) : text
    const hidden = hideDetails(text, swaps, secret, said && { said })
    swaps = hidden.swaps
    found = hidden.count
    return hidden.text
  }

  const messages = conversationMessages(convo, question).map(({ role, content }) => ({
    role,
    content: leaving(content, role === 'assistant' ? swaps : undefined),
  }))
  // The question is the last message, so `found` is now the number of private details in it.
  const hidden = found
  const note = profile.on ? leaving(profile.note.trim()) : ''
  // Hide first, then shorten: half a name would not be recognised, and would be sent as it is.
  const before = (profile.on ? earlierExchanges(convos, convo) : []).map((earlier) => ({
    q: leaving(earlier.q).slice(0, CUT.q),
    a: leaving(earlier.a, earlier.swaps).slice(0, CUT.a),
  }))
  return {
    messages,
    you: note || before.length > 0 ? { ...(note && { note }), ...(before.length > 0 && { before }) } : undefined,
    swaps,
    sent: messages.at(-1)?.content ?? question,
    hidden,
  }
}
