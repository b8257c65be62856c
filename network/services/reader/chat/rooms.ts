// Which rooms there are, and who may enter them.
import type { ChatRoom } from '#common/types/chat.ts'
import { type Call, Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { people } from '../people/directory.ts'
import { callerOf } from '../sessions.ts'
import { type ChatDesk, type Server, settingsOf } from './desk.ts'

/**
 * A room's name tells its kind: this word, "dm:" with two addresses, or "b:" with a server's slug
 * and perhaps a channel. mayEnter tries the kinds in that order.
 */
export const EVERYBODY = 'global'

/**
 * Sorting gives two people one room, whoever writes first: ('B', 'A') and ('A', 'B') both become
 * "dm:A:B".
 */
export const directRoom = (one: string, other: string): string => `dm:${[one, other].sort().join(':')}`
/**
 * Other kinds of rooms give an empty list, so a search for a caller in it finds nobody.
 */
export const peopleOf = (room: string): string[] => (room.startsWith('dm:') ? room.slice(3).split(':') : [])

/** "b:TEA/talk" → its server and the channel's name. */
export function placeOf({ servers }: ChatDesk, room: string): { server: Server; channel: string } | null {
  // "b:TEA" has no second group, so its channel falls back to 'general'; "b:TEA/talk" gives
  // 'talk'.
  const [, slug = '', channel = 'general'] = /^b:([^/]+)(?:\/(.+))?$/.exec(room) ?? []
  const server = servers.get(slug)
  // An unknown channel gives null just as an unknown server does.
  return server?.channels.has(channel) ? { server, channel } : null
}

/**
 * The reverse of placeOf. The general channel is written without its name because messages are
 * matched by the exact text of their room: placeOf would read "b:TEA/general" too, but roomsOf
 * would find none of the messages kept under "b:TEA".
 */
export const roomOf = ({ slug }: Server, channel: string): string =>
  channel === 'general' ? `b:${slug}` : `b:${slug}/${channel}`

/**
 * A null address never counts, even where a server has no owner.
 */
export const isMod = ({ owner, mods }: Server, address: string | null): boolean =>
  address !== null && (owner === address || mods.has(address))

export const isMember = (server: Server, address: string | null): boolean =>
  isMod(server, address) || (address !== null && server.members.has(address))

/**
 * Join adds to the members whoever comes, the owner too, so the set is needed to list each address
 * once. The owner stands first, then the moderators.
 */
export const membersOf = ({ owner, mods, members }: Server): string[] => [
  ...new Set([...(owner ? [owner] : []), ...mods, ...members]),
]

const mayEnter = (desk: ChatDesk, room: string, caller: string | null): boolean => {
  if (room === EVERYBODY) return true
  const server = placeOf(desk, room)?.server
  // A public server lets in callers without a session as well.
  if (server) return !server.private || isMember(server, caller)
  // Board rooms that placeOf does not know also end up here and are refused, as they name no
  // people.
  return caller !== null && peopleOf(room).includes(caller)
}

/** Refuses callers who may not enter the room. */
export function enter(desk: ChatDesk, room: string, caller: string | null): void {
  if (mayEnter(desk, room, caller)) return
  // An unknown board room is a 404, but a direct room is a 403 for outsiders, whether or not
  // anything was said in it.
  if (!room.startsWith('dm:') && !placeOf(desk, room)) throw new Refused(404, { error: 'no such room' })
  throw new Refused(403, { error: caller ? 'not your conversation' : 'connect your wallet first' })
}

/**
 * The same rule as in enter, as a yes or no instead of an exception.
 */
export const hears = mayEnter

/** The server that a path names, whoever asks. */
export function serverIn({ reader: { chat } }: World, call: Call): Server {
  const slug = call.part('slug')
  // The exact slug goes first, then its capitals, so "tea" in a path finds "TEA" unless a server
  // "tea" exists.
  const server = chat.servers.get(slug) ?? chat.servers.get(slug.toUpperCase())
  if (!server) throw new Refused(404, { error: 'no such server' })
  return server
}

/** The server that a path names; a private one only for its members. */
export function ownServerIn(world: World, call: Call): Server {
  const server = serverIn(world, call)
  const caller = callerOf(world, call)
  if (server.private && !isMember(server, caller))
    throw new Refused(403, { error: caller ? 'That server is private.' : 'connect your wallet first' })
  return server
}

/** All rooms of somebody, with what is new in them. */
export function roomsOf(world: World, caller: string): ChatRoom[] {
  const { chat } = world.reader
  const all = people(world)
  const { read, rooms: prefs, joined } = settingsOf(chat, caller)
  const around = (room: string) => {
    const said = chat.messages.filter((message) => message.room === room && !message.hidden)
    const last = said.at(-1)
    // A room that was never read counts from 0. With 7 as the last one read, the ids 6, 8 and 9,
    // and 9 written by the caller, one message is new.
    const isNew = ({ id, from }: (typeof said)[number]) => id > (read.get(room) ?? 0) && from !== caller
    return {
      room,
      unread: said.filter(isNew).length,
      mutedUntil: (prefs.get(room)?.mutedUntil as number | null | undefined) ?? null,
      ...(last && { last: { ts: last.ts, body: last.body, enc: last.enc, mine: last.from === caller } }),
    }
  }
  // Direct rooms are kept in no list of their own: one exists as soon as a message names it.
  const direct = [...new Set(chat.messages.map(({ room }) => room))]
    .filter((room) => peopleOf(room).includes(caller))
    .map((room): ChatRoom => {
      // In a room with oneself both addresses are the caller's, so the search finds no other and
      // falls back to the caller.
      const other = peopleOf(room).find((address) => address !== caller) ?? caller
      const { name = null, number = null, handle = null, pfp = null, pub = null } = all.get(other) ?? {}
      const named = { otherName: name, otherNumber: number, otherHandle: handle, otherPfp: pfp, otherPub: pub }
      return { ...around(room), kind: 'dm', name: name ?? handle, other, ...named }
    })
  const own = [...chat.servers.values()].filter((server) => isMember(server, caller) || joined.includes(server.slug))
  const boards = own.flatMap((server) =>
    [...server.channels].map(([channel, { encrypted }]): ChatRoom => {
      const { slug, name, group = false } = server
      const kind = { kind: 'board', slug, name, private: server.private, group, mine: server.owner === caller } as const
      return { ...around(roomOf(server, channel)), ...kind, sealed: encrypted }
    }),
  )
  return [{ ...around(EVERYBODY), kind: 'board', name: 'Everybody' }, ...direct, ...boards]
}
