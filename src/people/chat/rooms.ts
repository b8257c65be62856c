// Rooms, messages, servers and people, for every app that talks.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { listOf, or, orNull, readAs, record, words } from '#common/shape.ts'
import type { ChatMessage, ChatPerson, ChatPrefs, ChatRoom, ChatServer, DirectRoom } from '#common/types/chat.ts'
import { askReader, jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { sendSameRecord } from '../reader/same-record.ts'
import { dropReaderSession, sessionAnswer } from '../reader/session.ts'
import type { Json } from './ask.ts'
import { messagesPath } from './forms.ts'
import { readChat } from './reading.ts'
import { keepOwnBox } from './sealed/own-boxes.ts'
import { Message, Person, Preferences, Room, Server } from './shapes.ts'

export const GENERAL = 'global'
/** A page of fewer messages is the last one. */
export const PAGE_MESSAGES = 60

/** "the reader said 500", unless the reader says more. */
const readerError = (answer: ReaderAnswer) => refusalOf(answer, `the reader said ${answer.status}`)

function accepted(answer: ReaderAnswer): ReaderAnswer['body'] {
  if (!answer.ok) throw readerError(answer)
  return answer.body
}

const roomPath = (room: string): string => `/api/chat/${encodeURIComponent(room)}`

/**
 * Returns the message that the reader stored, as its answer names it. Throws if the answer names none: it may come from some host on the
 * way, and the message may not have arrived.
 */
export function keptMessage(room: string, { message }: Json): ChatMessage {
  const kept = readAs(Message, typeof message === 'object' ? { room, ...message } : null)
  if (kept) return kept
  throw new Failure('outcome-unknown', 'The network did not say whether it took that. Check before you send it again.')
}

/**
 * Writes into a room and returns the message as the reader stored it. Set `sealed` if the body is a box from `lockText`. If the answer was
 * lost, pass the same `attempt` again: then it is the same message, and appears only once.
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
    // A signer that speaks through a pass has no session of its own.
    const ask = 'pass' in record ? readerAnswer : sessionAnswer
    return async () => keptMessage(room, accepted(await ask(roomPath(room), post)))
  })

type Beside = { after: number } | { before: number }

const besideQuery = (beside?: Beside): string => {
  const [[side, id] = []] = Object.entries(beside ?? {})
  return side ? `?${side}=${id}` : ''
}

/** The newest messages, or those before or after a known one. Public rooms can be read while the wallet is locked. */
export async function readRoom(room: string, beside?: Beside): Promise<ChatMessage[]> {
  const path = `${roomPath(room)}/messages${besideQuery(beside)}`
  const answer = await sessionAnswer(path).catch(() => readerAnswer(path))
  return readAs(listOf(Message), accepted(answer).messages) ?? []
}

interface MessagesPage {
  /** Oldest first. */
  messages: ChatMessage[]
  /** When this device stored the page, in Unix seconds; missing if it has just come from the network. */
  kept?: number
}

const keptIn = ({ kept }: Json) => (typeof kept === 'number' ? { kept } : {})

/** A page of a room: the newest messages, or those before or after a known one. Without a connection, returns what was read earlier. */
export async function readPage(room: string, beside?: Beside): Promise<MessagesPage> {
  const answer = await readChat(messagesPath(room, besideQuery(beside)))
  const messages = readAs(listOf(Message), answer.messages) ?? []
  return { messages: messages.sort((a, b) => a.id - b.id), ...keptIn(answer) }
}

/** The rooms of the identity in front. `me` is the identity that the reader thinks is asking. */
export async function listRooms(): Promise<{ rooms: ChatRoom[]; me: unknown; kept?: number }> {
  let answer = await readChat('/chat/rooms')
  if (!answer.me) {
    // The reader does not know whose session this is, so open a new one.
    dropReaderSession()
    answer = await readChat('/chat/rooms')
  }
  return { rooms: readAs(listOf(Room), answer.rooms) ?? [], me: answer.me ?? null, ...keptIn(answer) }
}

/** The direct rooms of the identity in front, each with the other person. */
export async function listDirectRooms(): Promise<{ room: string; name: string; other: string }[]> {
  const { rooms } = await listRooms()
  return rooms.flatMap(({ room, kind, other, otherName, otherNumber }) => {
    if (kind !== 'dm' || !other) return []
    const number = typeof otherNumber === 'number' ? `#${otherNumber}` : null
    return [{ room, name: otherName || number || `${other.slice(0, 8)}…`, other }]
  })
}

/** The direct room with "#12", "@handle", a handle or an address. */
export async function dmRoom(who: string): Promise<DirectRoom> {
  const answer = await sessionAnswer(`/api/chat/dm/${encodeURIComponent(who.replace(/^[@#]/, ''))}`)
  const shape = record({ room: words, other: or(words, who), otherName: orNull(words), otherPub: orNull(words) })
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

/** The tags of the servers that the identity in front has joined, in the order that the user chose. */
export const joinedServers = async (): Promise<string[]> =>
  readAs(listOf(words), (await readChat('/varnok/joined')).joined) ?? []

export const readPrefs = async (): Promise<ChatPrefs> =>
  readAs(Preferences, await readChat('/varnok/prefs')) ?? { servers: new Map(), rooms: new Map() }

/** People by name, handle or number. */
export const searchPeople = async (text: string): Promise<ChatPerson[]> =>
  (await askReader(`/api/people?q=${encodeURIComponent(text)}`, record({ people: listOf(Person) }))).people

/** Seals a text for this room. Only the user and the holder of the other key can open it. */
export async function lockText(text: string, otherPub: string, room: string): Promise<string> {
  const box = await window.quenrix.wallet.dmLock(text, otherPub, room)
  keepOwnBox(box)
  return box
}

export const unlockText = (box: string, otherPub: string, room: string): Promise<string> =>
  window.quenrix.wallet.dmUnlock(box, otherPub, room)
