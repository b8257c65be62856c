// The user's own conversations: with one person, in private servers and in groups. The desktop chat only sends
// encrypted messages to these conversations.
import type { ChatRoom } from '#common/types/chat.ts'
import { calledAt } from '#people/called-at.ts'
import { answeredPeople } from '#people/chat/answered.ts'
import { dmRoom, listRooms, readPage } from '#people/chat/rooms.ts'
import { shortAddress } from '../lines/line.ts'

const isOwn = ({ kind, private: isPrivate, group }: ChatRoom): boolean =>
  kind === 'dm' || Boolean(isPrivate) || Boolean(group)

interface OwnRooms {
  rooms: ChatRoom[]
  /** When the rooms were stored on this device, in unix seconds; null if they come from the network. */
  kept: number | null
  /** Addresses of people whom the user has written to. */
  answered: ReadonlySet<unknown>
}

let leaving: Promise<unknown> = Promise.resolve()

/**
 * Tells the network that the user has read what came while the room was open. This device also stores what was said
 * there.
 */
export function leaveRoom(room: string): void {
  // If this fails, those messages count as new for a while longer.
  leaving = readPage(room).catch(() => {})
}

/** Reads the user's rooms, the one with the latest message first. */
export async function readOwnRooms(): Promise<OwnRooms> {
  await leaving
  const [{ rooms, kept = null }, answered] = await Promise.all([listRooms(), answeredPeople()])
  return { rooms: rooms.filter(isOwn).sort((a, b) => (b.last?.ts ?? 0) - (a.last?.ts ?? 0)), kept, answered }
}

/**
 * Returns the user's room with this id; null if they are not in it. A conversation with one person is found even if
 * nothing was said in it yet.
 */
export async function findRoom(id: string, me: string): Promise<ChatRoom | null> {
  const { rooms } = await readOwnRooms()
  const known = rooms.find(({ room }) => room === id)
  if (known || !id.startsWith('dm:')) return known ?? null
  const other = id.split(':').find((part) => part !== 'dm' && part !== me)
  return other ? { kind: 'dm', ...(await dmRoom(other)) } : null
}

export function roomTitle({ kind, room, name, slug, other, otherName, otherHandle, otherNumber }: ChatRoom): string {
  if (kind === 'board') return name || slug || room
  if (otherName) return otherName
  if (otherHandle) return `$${otherHandle}`
  return typeof otherNumber === 'number' ? `#${otherNumber}` : (calledAt(other) ?? shortAddress(other))
}

/** Returns what nobody else can have: the number, handle or address of the other person in a direct room. */
export const markOf = ({ other, otherHandle, otherNumber }: ChatRoom): string =>
  typeof otherNumber === 'number' ? `#${otherNumber}` : otherHandle ? `$${otherHandle}` : shortAddress(other)

/** Returns the tag of a server or group. The network needs it to say who the members are. */
export const slugOfRoom = ({ slug, room }: ChatRoom): string => slug || room.slice(2)

const LAST_WORDS = 60

/** Returns a short text about the last message in a room: "nothing said yet", "you: sealed", "you: on my way". */
export function lastText({ kind, last }: ChatRoom): { text: string; sealed: boolean } {
  if (!last) return { text: 'nothing said yet', sealed: false }
  const sealed = Boolean(last.enc) || last.body.startsWith('g1.')
  // Don't show the words of a direct message that is not encrypted. Both people encrypt everything that they write, so
  // it may come from somebody else.
  if (kind === 'dm' && !sealed) return { text: 'not sealed', sealed }
  return { text: `${last.mine ? 'you: ' : ''}${sealed ? 'sealed' : last.body.slice(0, LAST_WORDS)}`, sealed }
}

/** Says how many people cannot be given the key yet; empty if there are none. */
export const waitingText = (people: number): string =>
  people === 0
    ? ''
    : `${people} ${people === 1 ? 'has' : 'have'} not signed in yet: they get the key when they first open Varnok in Quenrix.`
