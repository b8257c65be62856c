// Sealed texts that an identity keeps at the reader under an id of its own: settings, the Library's folders. The reader sees
// neither whose they are nor what they say.
import { listOf, number, or, record, text } from '#common/shape.ts'
import { bodyOf, jsonPost } from '#reader/answer.ts'
import { sessionAnswer } from '../reader/session.ts'
import { askChat } from './ask.ts'

interface SelfBoxEntry {
  /** As it was sealed. */
  box: string
  /** Unix seconds; 0 when the reader does not say. */
  t: number
}

const Entry = record({ box: text, t: or(number, 0) })
/** Of an id without boxes the reader may give a page of messages alone, with none in it. */
const Page = record({ sealed: listOf(Entry), messages: listOf(record({})) })

/** Adds a box to those of the id (40 hex digits). The reader takes about one a minute, and says so when it is too soon. */
export async function selfBoxWrite(id: string, box: string): Promise<void> {
  await askChat('/api/varnok/self', jsonPost({ id, box }))
}

/** All boxes of the id, in the reader's order: whoever wants the newest sorts by `t`. */
export async function selfBoxRead(id: string): Promise<SelfBoxEntry[]> {
  const answer = await sessionAnswer(`/api/chat/${encodeURIComponent(`sealed:${id}`)}/messages`)
  return bodyOf(answer, Page).sealed
}
