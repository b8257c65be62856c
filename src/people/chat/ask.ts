// How the chat asks the reader: as the identity in front, with a refusal in the reader's own words.
import { type ReaderAnswer, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import { sessionAnswer } from '../reader/session.ts'

export type Json = ReaderAnswer['body']

/** Returns what an answer says. Throws if it is a refusal, with the reader's own words or, without any, "The network said 503." */
export function networkJson(answer: ReaderAnswer): Json {
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}

/** `path` begins with "/api/". */
export const askChat = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await sessionAnswer(path, init))

/** Asks without a session, for what anyone may read, and for records that were signed with a pass. */
export const askChatOpenly = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await readAnswer(await readerFetch(path, init)))
