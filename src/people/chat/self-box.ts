// Stores encrypted texts of an identity at the reader, such as its settings. The reader can't open them.
import { listOf, number, or, record, text } from '#common/shape.ts'
import { bodyOf, jsonPost } from '#reader/answer.ts'
import { sessionAnswer } from '../reader/session.ts'
import { askChat } from './ask.ts'

interface SelfBoxEntry {
  /** The encrypted text. */
  box: string
  /** Unix seconds; 0 when the reader does not say. */
  t: number
}

const Entry = record({ box: text, t: or(number, 0) })
/**
 * If an id has no texts, the reader may send just an empty list of `messages`. Without that field here, such an answer
 * would count as a failure.
 */
const Page = record({ sealed: listOf(Entry), messages: listOf(record({})) })

/** Stores an encrypted text under an id of 40 hex digits. The reader accepts only about one a minute. */
export async function selfBoxWrite(id: string, box: string): Promise<void> {
  await askChat('/api/varnok/self', jsonPost({ id, box }))
}

/** Returns all texts that are stored under the id. To find the newest, sort them by `t`. */
export async function selfBoxRead(id: string): Promise<SelfBoxEntry[]> {
  const answer = await sessionAnswer(`/api/chat/${encodeURIComponent(`sealed:${id}`)}/messages`)
  return bodyOf(answer, Page).sealed
}
