// Reads and writes the chat: rooms, messages, servers and people.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { listOf, or, orNull, readAs, record, words } from '#common/shape.ts'
import type { ChatMessage, ChatPerson, ChatPrefs, ChatRoom, ChatServer, DirectRoom } from '#common/types/chat.ts'
import { askReader, jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { PersonName } from '../person-name.ts'
import { sendSameRecord } from '../reader/same-record.ts'
import { dropReaderSession, sessionAnswer } from '../reader/session.ts'
import type { Json } from './ask.ts'
import { messagesPath } from './forms.ts'
import { readChat } from './reading.ts'
import { Message, Person, Preferences, Room, Server } from './shapes.ts'

export const GENERAL = 'global'
/** How many messages a full page has. A shorter page is the last one. */
export const PAGE_MESSAGES = 60

/** The reader's own error, or "the reader said 500" if it sent no text. */
const readerError = (answer: ReaderAnswer) => refusalOf(answer, `the reader said ${answer.status}`)

function accepted(answer: ReaderAnswer): ReaderAnswer['body'] {
  if (!answer.ok) throw readerError(answer)
  return answer.body
}

const roomPath = (room: string): string => `/api/chat/${encodeURIComponent(room)}`

/**
 * Returns the stored message from the reader's answer. Throws if there is none: another server may have answered, and
 * the message may be lost.
 */
export function keptMessage(room: string, { message }: Json): ChatMessage {
  const kept = readAs(Message, typeof message === 'object' ? { room, ...message } : null)
  if (kept) return kept
  throw new Failure('outcome-unknown', 'The network did not say whether it took that. Check before you send it again.')
}

/**
 * Sends a message to a room, and returns it as the reader stored it. If the answer was lost, call this again within
 * five minutes with the same arguments, including the same `attempt` object. The message then appears only once. Set
 * `sealed` if `lockText` has encrypted the body.
 */
export const sendToRoom = (
  room: string,
  body: string,
  sealed = false,
  anonymous = false,
  attempt: object = {},
): Promise<ChatMessage> =>
  sendSameRecord(attempt, [room, body, sealed, anonymous], async () => {
    const record = await window.quenrix.wallet.signRecord({
      p: 'morvik-chat',
      room,
      body,
      enc: sealed ? '1' : '',
      anon: anonymous && !sealed ? '1' : '',
      t: unixNow(),
    })
    const post = jsonPost({ ...record, body })
    // A HandCash identity signs with a pass, and has no session.
    const ask = 'pass' in record ? readerAnswer : sessionAnswer
    return async () => keptMessage(room, accepted(await ask(roomPath(room), post)))
  })

type Beside = { after: number } | { before: number }

const besideQuery = (beside?: Beside): string => {
  const [[side, id] = []] = Object.entries(beside ?? {})
  return side ? `?${side}=${id}` : ''
}

/**
 * Reads a page of messages: the newest ones, or those next to a given message. For public rooms, this also works while
 * the wallet is locked.
 */
export async function readRoom(room: string, beside?: Beside): Promise<ChatMessage[]> {
  const path = `${roomPath(room)}/messages${besideQuery(beside)}`
  const answer = await sessionAnswer(path).catch(() => readerAnswer(path))
  return readAs(listOf(Message), accepted(answer).messages) ?? []
}

interface MessagesPage {
  /** Oldest first. */
  messages: ChatMessage[]
  /** The Unix time when this device stored the page. Not set if it comes from the network. */
  kept?: number
}

const keptIn = ({ kept }: Json) => (typeof kept === 'number' ? { kept } : {})

/**
 * Reads a page of messages: the newest ones, or those next to a given message. Without a connection, returns the copy
 * on this device.
 */
export async function readPage(room: string, beside?: Beside): Promise<MessagesPage> {
  const answer = await readChat(messagesPath(room, besideQuery(beside)))
  const messages = readAs(listOf(Message), answer.messages) ?? []
  return { messages: messages.sort((a, b) => a.id - b.id), ...keptIn(answer) }
}

/** Returns the rooms of the active identity. `me` is the identity that the reader's session belongs to. */
export async function listRooms(): Promise<{ rooms: ChatRoom[]; me: unknown; kept?: number }> {
  let answer = await readChat('/chat/rooms')
  if (!answer.me) {
    // The reader no longer knows this session. Open a new one.
    dropReaderSession()
    answer = await readChat('/chat/rooms')
  }
  return { rooms: readAs(listOf(Room), answer.rooms) ?? [], me: answer.me ?? null, ...keptIn(answer) }
}

/** The active identity's conversations with single people. */
export async function listDirectRooms(): Promise<{ room: string; name: string; other: string }[]> {
  const { rooms } = await listRooms()
  return rooms.flatMap(({ room, kind, other, otherName, otherNumber }) => {
    if (kind !== 'dm' || !other) return []
    const number = typeof otherNumber === 'number' ? `#${otherNumber}` : null
    return [{ room, name: otherName || number || `${other.slice(0, 8)}…`, other }]
  })
}

/** Returns the room for a conversation with one person. `who` can be "#12", "@handle", a handle or an address. */
export async function dmRoom(who: string): Promise<DirectRoom> {
  const answer = await sessionAnswer(`/api/chat/dm/${encodeURIComponent(who.replace(/^[@#]/, ''))}`)
  const shape = record({ room: words, other: or(words, who), otherName: orNull(PersonName), otherPub: orNull(words) })
  const direct = answer.ok ? readAs(shape, answer.body) : null
  if (!direct) throw refusalOf(answer, 'no such person')
  return direct
}

export async function blockPerson(other: string, unblock = false): Promise<void> {
  accepted(await sessionAnswer('/api/chat/block', jsonPost({ other, unblock })))
}

/** All servers. Each says whether it is the user's own. */
export const listServers = async (): Promise<ChatServer[]> =>
  readAs(listOf(Server), (await readChat('/boards')).boards) ?? []

/** The tags of the servers that the active identity has joined, in the order that the user chose. */
export const joinedServers = async (): Promise<string[]> =>
  readAs(listOf(words), (await readChat('/varnok/joined')).joined) ?? []

export const readPrefs = async (): Promise<ChatPrefs> =>
  readAs(Preferences, await readChat('/varnok/prefs')) ?? { servers: new Map(), rooms: new Map() }

/** Searches for people by name, handle or number. */
export const searchPeople = async (text: string): Promise<ChatPerson[]> =>
  (await askReader(`/api/people?q=${encodeURIComponent(text)}`, record({ people: listOf(Person) }))).people

/** Encrypts a message for this room. Only the user and the owner of `otherPub` can read it. */
export const lockText = (text: string, otherPub: string, room: string): Promise<string> =>
  window.quenrix.wallet.dmLock(text, otherPub, room)

export const unlockText = (box: string, otherPub: string, room: string): Promise<string> =>
  window.quenrix.wallet.dmUnlock(box, otherPub, room)
