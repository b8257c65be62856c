// Checks the rooms, messages, servers and people that the reader sends.
import {
  as,
  bookOf,
  count,
  either,
  flag,
  like,
  listOf,
  MISFIT,
  maybe,
  number,
  oneOf,
  or,
  orNull,
  record,
  type Shape,
  text,
  unixTime,
  words,
} from '#common/shape.ts'
import type {
  ChatFile,
  ChatMessage,
  ChatPerson,
  ChatPrefs,
  ChatRoom,
  ChatServer,
  RoomPrefs,
  ServerPrefs,
} from '#common/types/chat.ts'
import { PersonName } from '../person-name.ts'
import { isFileRef } from './forms.ts'

/** The reader may send true, 1 or a text for "yes". */
const truth: Shape<boolean> = (value) => (value === undefined || value === null ? MISFIT : Boolean(value))
/**
 * Text that isFileRef turns down becomes a MISFIT, so it is not passed on as a file's `ref` or a
 * message's `img`.
 */
const FileRef: Shape<string> = as(text, (ref) => (isFileRef(ref) ? ref : MISFIT))

const File: Shape<ChatFile> = record({ ref: FileRef, mime: or(text, ''), orig: orNull(words) })

/** Strangers can react with any text, thousands of times. So this leaves out long texts, and keeps the 20 of most people. */
const Reactions: Shape<Record<string, string[]>> = as(bookOf(listOf(words)), (book) => {
  // The length is in UTF-16 units, not in visible characters: a single emoji joined from several
  // parts, such as the kiss in the tests, takes 15. Reactions without people go here too, before
  // they can use up one of the 20 places.
  const short = [...book].filter(([emoji, people]) => people.length > 0 && emoji.length <= 40)
  // The set holds the entries themselves, so the filter below finds them by identity. toSorted
  // leaves `short` in its own order, and ties keep that order: of 25 reactions with one person
  // each, the first 20 stay.
  const kept = new Set(short.toSorted(([, a], [, b]) => b.length - a.length).slice(0, 20))
  // In their own order, so that none moves away from under a finger.
  return Object.fromEntries(short.filter((one) => kept.has(one)))
})

/**
 * Only `id` and `room` come without a fallback or a wrapper for missing values. `enc` is brought
 * to one form: a text stays as it is, 1 and true become '1', and other values become ''.
 */
export const Message: Shape<ChatMessage> = record({
  id: count,
  mid: or(text, ''),
  room: text,
  from: orNull(words),
  pub: orNull(words),
  nick: maybe(PersonName),
  name: orNull(PersonName),
  number: orNull(number),
  ts: or(unixTime, 0),
  body: or(text, ''),
  enc: or(
    either(text, (value) => (value === 1 || value === true ? '1' : '')),
    '',
  ),
  anon: maybe(truth),
  pfp: orNull(words),
  pq: maybe(oneOf(1)),
  pr: maybe(words),
  file: maybe(File),
  img: maybe(FileRef),
  flagImage: maybe(like(/^\/flags\/[a-z0-9-]{1,60}\.png$/)),
  flagName: maybe(words),
  hidden: maybe(truth),
  moved: maybe(truth),
  reactions: maybe(Reactions),
})

export const Room: Shape<ChatRoom> = record({
  room: words,
  kind: oneOf('dm', 'board'),
  name: orNull(words),
  slug: orNull(words),
  private: maybe(truth),
  group: maybe(truth),
  mine: maybe(truth),
  sealed: maybe(flag),
  mutedUntil: orNull(number),
  other: orNull(words),
  otherName: orNull(PersonName),
  otherNumber: orNull(number),
  otherHandle: orNull(words),
  otherPfp: orNull(words),
  otherPub: orNull(words),
  unread: or(count, 0),
  last: maybe(record({ ts: unixTime, body: or(text, ''), enc: or(text, ''), mine: maybe(flag) })),
})

export const Server: Shape<ChatServer> = record({
  slug: words,
  name: orNull(words),
  description: orNull(words),
  private: or(truth, false),
  // Anything but a list gives undefined here and not MISFIT, so a server without `apps` is still
  // accepted.
  apps: (value) => (Array.isArray(value) ? listOf(text)(value) : undefined),
  mine: or(truth, false),
  own: or(truth, false),
  member: or(truth, false),
})

/**
 * Spread into the shapes for servers and rooms, so that both read `mutedUntil` in the same way.
 */
const muting = { mutedUntil: orNull(number) }

const ServerPreferences: Shape<ServerPrefs> = record({
  ...muting,
  hideMuted: maybe(flag),
  showAll: maybe(flag),
  dms: maybe(flag),
  notify: maybe(oneOf('all', 'mentions', 'none')),
})
const RoomPreferences: Shape<RoomPrefs> = record({ ...muting, followed: maybe(flag) })

export const Preferences: Shape<ChatPrefs> = record({
  servers: bookOf(ServerPreferences),
  rooms: bookOf(RoomPreferences),
})

export const Person: Shape<ChatPerson> = record({
  addr: words,
  identity: maybe(words),
  name: orNull(PersonName),
  handle: orNull(words),
  number: orNull(number),
  pfp: orNull(words),
  signedIn: maybe(flag),
})
