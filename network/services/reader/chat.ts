// Chat rooms: one for all, and one for every two people.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { randomBytes } from '#common/random.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { type Call, Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { findPerson, people } from './people/directory.ts'
import { callerOf, signedInCaller } from './sessions.ts'
import { signerOf } from './signed.ts'

const EVERYBODY = 'global'
const PAGE = 60

/**
 * The addresses are sorted, so both people arrive at the same room: "b" writing to "a" and "a"
 * writing to "b" both get "dm:a:b".
 */
const directRoom = (one: string, other: string): string => `dm:${[one, other].sort().join(':')}`
/**
 * Takes apart what directRoom put together. Rooms that are not direct give an empty list, so
 * checks that run over their people find nobody.
 */
const peopleOf = (room: string): string[] => (room.startsWith('dm:') ? room.slice(3).split(':') : [])

/** Refuses a room that is not the caller's. */
function enter(room: string, caller: string | null): void {
  // The common room is open without a session. An unknown kind of room is refused with 404 before
  // anybody is asked to sign in.
  if (room === EVERYBODY) return
  if (!room.startsWith('dm:')) throw new Refused(404, { error: 'no such room' })
  if (!caller) throw new Refused(403, { error: 'connect your wallet first' })
  if (!peopleOf(room).includes(caller)) throw new Refused(403, { error: 'not your conversation' })
}

/**
 * Messages and blocks live in this call's memory, so a second call begins with empty rooms.
 */
export function chatRoutes(world: World): Routes {
  const messages: ChatMessage[] = []
  /** Who blocked whom. */
  const blocked = new Map<string, Set<string>>()
  const inRoom = (room: string) => messages.filter((message) => message.room === room)

  /** What others see of a message. */
  const shown = ({ anon, ...message }: ChatMessage): ChatMessage =>
    anon ? { ...message, anon, from: null, pub: null, name: null, number: null, pfp: null } : message

  function roomsOf(caller: string): ChatRoom[] {
    const all = people(world)
    // Direct rooms are not stored anywhere; they are gathered from the messages. A conversation
    // shows up in the list once something was said in it.
    const own = new Set(messages.map(({ room }) => room).filter((room) => peopleOf(room).includes(caller)))
    const direct = [...own].map((room): ChatRoom => {
      // In a room with oneself, "dm:a:a", no other address is found, and the caller stands in both
      // places.
      const other = peopleOf(room).find((address) => address !== caller) ?? caller
      const { name = null, number = null, handle = null, pfp = null, pub = null } = all.get(other) ?? {}
      const named = { otherName: name, otherNumber: number, otherHandle: handle, otherPfp: pfp, otherPub: pub }
      return { room, kind: 'dm', name: name ?? handle, other, ...named }
    })
    return [{ room: EVERYBODY, kind: 'board', name: 'Everybody' }, ...direct]
  }

  async function post(call: Call): Promise<{ message: ChatMessage }> {
    const room = call.part('room')
    const caller = signedInCaller(world, call)
    enter(room, caller)
    const { address, pub, record } = signerOf(await recordIn(call))
    // The signature must be meant for chat, for this very room, and come from the person of the
    // session. Without the room in the record, a message signed for one room could be posted again
    // in another.
    if (record.p !== 'morvik-chat' || record.room !== room || address !== caller)
      throw new Refused(400, { error: 'That message was not signed for this room.' })
    // Only direct rooms have people to ask, so a block does not keep anybody out of the common
    // room.
    if (peopleOf(room).some((other) => blocked.get(other)?.has(caller)))
      throw new Refused(403, { error: 'This person does not take messages from you.' })
    const { name = null, number = null, pfp = null } = people(world).get(address) ?? {}
    // The id is the new length of the list. That stays unique and rising only because messages are
    // appended and never taken out. Name and picture are copied as they are now, so later changes
    // to a profile do not reach old messages.
    const message: ChatMessage = {
      id: messages.length + 1,
      mid: toHex(randomBytes(16)),
      room,
      from: address,
      pub,
      name,
      number,
      pfp,
      ts: unixNow(),
      body: String(record.body ?? ''),
      enc: record.enc === '1' ? '1' : '',
      ...(record.anon === '1' && { anon: true }),
    }
    messages.push(message)
    return { message }
  }

  return {
    'GET /api/chat/rooms': (call) => {
      const caller = callerOf(world, call)
      return caller ? { rooms: roomsOf(caller), me: caller } : { rooms: [] }
    },
    'GET /api/chat/dm/:who': (call) => {
      const caller = signedInCaller(world, call)
      const person = findPerson(world, call.part('who'))
      if (!person) throw new Refused(404, { error: 'no such person' })
      const { addr, name, handle, pub } = person
      return { room: directRoom(caller, addr), other: addr, otherName: name ?? handle, otherPub: pub }
    },
    'POST /api/chat/block': async (call) => {
      const caller = signedInCaller(world, call)
      const { other, unblock } = await recordIn(call)
      // The first block makes the set. Blocking twice changes nothing, and neither does unblocking
      // somebody who was not blocked.
      const own = blocked.get(caller) ?? new Set()
      if (unblock) own.delete(String(other))
      else own.add(String(other))
      blocked.set(caller, own)
      return {}
    },
    'GET /api/chat/:room/messages': (call) => {
      const room = call.part('room')
      const caller = callerOf(world, call)
      enter(room, caller)
      // A missing parameter becomes 0, which means no starting point.
      const after = Number(call.query.get('after'))
      const all = inRoom(room).map((message) => (message.from === caller ? message : shown(message)))
      // With ids 1 to 200 in a room, after=100 gives 101 to 160, the oldest new ones, so that a
      // reader who catches up page by page skips nothing. Without after the answer is the last
      // page, 141 to 200.
      return { messages: after ? all.filter(({ id }) => id > after).slice(0, PAGE) : all.slice(-PAGE) }
    },
    'POST /api/chat/:room': post,
  }
}
