// Sealed texts that an identity keeps at the reader under an id of its own, such as settings or the Library's folders. The
// reader can't see what they say.
import { listOf, number, or, record, text } from '#common/shape.ts'
import { bodyOf, jsonPost } from '#reader/answer.ts'
import { sessionAnswer } from '../reader/session.ts'
import { askChat } from './ask.ts'

interface SelfBoxEntry {
  /** The sealed text. */
  box: string
  /** Unix seconds; 0 when the reader does not say. */
  t: number
}

const Entry = record({ box: text, t: or(number, 0) })
/** For an id without boxes, the reader may send just an empty page of messages. */
const Page = record({ sealed: listOf(Entry), messages: listOf(record({})) })

/** Adds a box under an id (40 hex digits). The reader accepts about one a minute, and refuses any that come sooner. */
export async function selfBoxWrite(id: string, box: string): Promise<void> {
  await askChat('/api/varnok/self', jsonPost({ id, box }))
}

/** All boxes of the id, in the reader's order. To find the newest, sort by `t`. */
export async function selfBoxRead(id: string): Promise<SelfBoxEntry[]> {
  const answer = await sessionAnswer(`/api/chat/${encodeURIComponent(`sealed:${id}`)}/messages`)
  return bodyOf(answer, Page).sealed
}
