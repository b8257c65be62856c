// Rooms, messages and people as the reader's chat gives them: what is none of these never reaches a screen.
import {
  count,
  either,
  flag,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  record,
  type Shape,
  text,
  words,
} from '#common/shape.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'

/**
 * `id`, `room` and `body` have no fallback, unlike `mid`, `ts` and `enc`. In `enc`, a text stays
 * as it is, 1 or true becomes "1", and other values become empty.
 */
export const Message: Shape<ChatMessage> = record({
  id: count,
  mid: or(text, ''),
  room: text,
  from: orNull(words),
  pub: orNull(words),
  name: orNull(words),
  number: orNull(number),
  ts: or(number, 0),
  body: text,
  enc: or(
    either(text, (value) => (value === 1 || value === true ? '1' : '')),
    '',
  ),
  anon: maybe(flag),
  pfp: orNull(words),
  pq: maybe(oneOf(1)),
  pr: maybe(words),
})

/**
 * Only the two kinds listed here fit. `last` may be absent, but if it is there, it needs a time
 * and a body. Its `enc` takes only a text, without the conversion that `Message` has.
 */
export const Room: Shape<ChatRoom> = record({
  room: words,
  kind: oneOf('dm', 'board'),
  name: orNull(words),
  other: orNull(words),
  otherName: orNull(words),
  otherNumber: orNull(number),
  otherHandle: orNull(words),
  otherPfp: orNull(words),
  otherPub: orNull(words),
  unread: or(count, 0),
  last: maybe(record({ ts: number, body: text, enc: or(text, ''), mine: maybe(flag) })),
})

export interface PersonFound {
  addr: string
  name: string | null
  handle: string | null
  number: number | null
  pfp: string | null
}

/**
 * Only the address is required; the other values become null.
 */
export const Person: Shape<PersonFound> = record({
  addr: words,
  name: orNull(words),
  handle: orNull(words),
  number: orNull(number),
  pfp: orNull(words),
})
