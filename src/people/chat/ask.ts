// How the chat asks the reader: as the identity in front, with a refusal in the reader's own words.
import { type ReaderAnswer, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import { sessionAnswer } from '../reader/session.ts'

export type Json = ReaderAnswer['body']

/** What the answer says; "The network said 503." for a refusal without words. */
export function networkJson(answer: ReaderAnswer): Json {
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}

/** `path` begins with "/api/". */
export const askChat = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await sessionAnswer(path, init))

/** The same for what is told to anybody, and for records that speak through a pass. */
export const askChatOpenly = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await readAnswer(await readerFetch(path, init)))
