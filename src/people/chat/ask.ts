// Sends the chat's requests to the reader, with or without the session of the active identity.
import { type ReaderAnswer, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'
import { sessionAnswer } from '../reader/session.ts'

export type Json = ReaderAnswer['body']

/** Returns the content of an answer. Throws if the reader refused, with the reader's own text if there is one. */
export function networkJson(answer: ReaderAnswer): Json {
  if (!answer.ok) throw refusalOf(answer, `The network said ${answer.status}.`)
  return answer.body
}

/** `path` begins with "/api/". */
export const askChat = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await sessionAnswer(path, init))

/** Sends a request without a session. For public data, and for signed records that need no session. */
export const askChatOpenly = async (path: string, init?: RequestInit): Promise<Json> =>
  networkJson(await readAnswer(await readerFetch(path, init)))
