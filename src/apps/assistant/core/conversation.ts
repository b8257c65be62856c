// What a conversation with the assistant consists of, as it is kept and shown.
import { listOf, maybe, number, oneOf, or, type Read, record, text, words, yes } from '#common/shape.ts'
import { DETAIL_KINDS } from './details/find.ts'
import type { DetailSwap } from './details/stand-ins.ts'

/** A page that an answer is based on. */
export const AnswerPage = record({ kind: or(text, ''), title: or(text, ''), subject: or(text, '') })
export type AnswerPage = Read<typeof AnswerPage>

const ToolRun = record({ name: text, input: text, found: text })
/** A tool that ran on this device: `input` as the assistant wrote it, `found` as it was sent to the assistant. */
export type ToolRun = Read<typeof ToolRun>

const Turn = record({
  q: text,
  /** The answer as it arrived, with stand-ins and tool calls. */
  a: or(text, ''),
  pages: listOf(AnswerPage),
  /** The question as it was sent, and how many of its details were hidden. Only set if there were any. */
  sent: maybe(text),
  hidden: maybe(number),
  tools: maybe((value) => (Array.isArray(value) ? listOf(ToolRun)(value) : undefined)),
  /** Satoshis; known when the answer ended well. */
  cost: maybe(number),
  /** Satoshis that left the wallet while this question was answered. This can include the price of earlier answers. */
  paid: maybe(number),
  err: maybe(text),
  stopped: maybe(yes),
})
export type Turn = Read<typeof Turn>

const Swap = record({ real: words, fake: words, kind: oneOf(...DETAIL_KINDS) })

export const Convo = record({
  id: words,
  title: or(text, ''),
  /** When the last question was asked, in milliseconds. */
  t: or(number, 0),
  /** The personality that answers in this conversation. */
  persona: or(words, 'oramel'),
  said: listOf(Turn),
  swaps: listOf(Swap),
})

export interface Convo extends Omit<Read<typeof Convo>, 'said' | 'swaps'> {
  said: readonly Turn[]
  swaps: readonly DetailSwap[]
}

/** Shortens a text to at most `length` characters, if possible without half a word at the end, and adds "…". */
const cutAtWord = (text: string, length: number): string => {
  const kept = text.slice(0, length)
  return `${text[length] === ' ' ? kept.trimEnd() : kept.replace(/ [^ ]*$/, '')}…`
}

const folded = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** Encodes a text for a web address. A stranger's text may contain half a character, which would make that fail. */
export const encodeText = (text: string): string => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd'))

/** Puts a text on one line, and shortens it to at most `max` characters. */
export function clipText(text: string, max: number): string {
  const line = folded(text)
  return line.length > max ? cutAtWord(line, max - 1) : line
}

export function titleOf(question: string): string {
  const line = folded(question)
  return line.length > 60 ? cutAtWord(line, 57) : line
}

export interface ToolCall {
  name: string
  input: string
}

const TOOL_INPUT_MAX = 500

export const foldedInput = (input: string): string => folded(input).slice(0, TOOL_INPUT_MAX)

/** Reads a tool call as it stands in an answer: "math: 2^64". */
export function parseToolCall(body: string): ToolCall | null {
  const [, name = '', input = ''] = /^\s*([A-Za-z]+)\s*:([\s\S]*)$/.exec(body) ?? []
  const call = { name: name.toLowerCase(), input: foldedInput(input) }
  return call.name && call.input ? call : null
}
