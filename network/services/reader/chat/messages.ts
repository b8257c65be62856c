// What is said: pages of messages, new and changed ones, and the live stream of them.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import type { ChatMessage } from '#common/types/chat.ts'
import { eventStream } from '../../../event-stream.ts'
import { type Call, Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { findPerson, people } from '../people/directory.ts'
import { callerOf, signedInCaller } from '../sessions.ts'
import { settingsOf } from './desk.ts'
import { type ChatCall, signedCall } from './records.ts'
import { directRoom, enter, hears, isMod, peopleOf, placeOf, roomsOf } from './rooms.ts'

/**
 * The most messages that one answer holds.
 */
const PAGE = 60

/** A message as `reader` may see it: only its own writer sees who wrote an anonymous one. */
function shownTo(reader: string | null, { anon, ...message }: ChatMessage): ChatMessage {
  // The anon mark is put back only if it was set, so ordinary messages carry no such field. The
  // writer keeps the mark too, and can tell that others do not see the name.
  if (!anon || message.from === reader) return { ...message, ...(anon && { anon }) }
  return { ...message, anon, from: null, pub: null, name: null, number: null, pfp: null }
}

/** Tells everybody in the room of a new or changed message. */
function announce({ reader: { chat } }: World, message: ChatMessage): void {
  // Each listener gets a view made for their own address, because an anonymous message looks
  // different to its writer. One shared copy would either give the writer away or hide them from
  // themselves.
  for (const [line, address] of chat.lines)
    if (hears(chat, message.room, address)) line('', { room: message.room, msg: shownTo(address, message) })
}

export function storeMessage(world: World, room: string, { caller, pub, record, body }: ChatCall): ChatMessage {
  const { chat } = world.reader
  // Sending the same signed record again gives back the first message. This comes before every
  // other check, so a repeated call succeeds even if the other person has blocked the caller
  // since, and nothing is announced twice.
  const before = chat.written.get(String(record.sig))
  if (before) return before
  if (peopleOf(room).some((other) => settingsOf(chat, other).blocked.has(caller)))
    throw new Refused(403, { error: 'This person does not take messages from you.' })
  // A named file must have been uploaded before. All refusals come before the first write, so a
  // refused message leaves nothing behind.
  const stored = chat.files.get(String(body.file))
  if (body.file && !stored) throw new Refused(400, { error: 'That file is not here.' })
  const { name = null, number = null, pfp = null } = people(world).get(caller) ?? {}
  // Ids count through all rooms together, so those within one room rise but have gaps. The
  // signature is also kept as the key in `written`, which is what the check for repeats relies on.
  const message: ChatMessage = {
    id: (chat.messages.at(-1)?.id ?? 0) + 1,
    mid: toHex(randomBytes(16)),
    room,
    from: caller,
    pub,
    name,
    number,
    pfp,
    ts: unixNow(),
    body: String(record.body ?? ''),
    enc: record.enc === '1' ? '1' : '',
    ...(record.anon === '1' && { anon: true }),
    ...(stored && { file: { ref: String(body.file), mime: stored.type, orig: null } }),
  }
  keepBox(world, body.sealed)
  chat.messages.push(message)
  chat.written.set(String(record.sig), message)
  // Listeners hear of the message after it is stored, so one who asks for the page right away
  // finds it there.
  announce(world, message)
  return message
}

/** Keeps a sealed copy under the id that its readers know. */
export function keepBox({ reader: { chat } }: World, sealed: unknown): void {
  const id = pick(sealed, 'id')
  const box = pick(sealed, 'box')
  // Sealed copies are optional: anything without a text id and a text box is passed over without
  // an error.
  if (typeof id !== 'string' || typeof box !== 'string') return
  // Copies under one id pile up in the order they came, so the id works like a mailbox and nothing
  // is overwritten.
  chat.boxes.set(id, [...(chat.boxes.get(id) ?? []), { box, t: unixNow() }])
}

function page(world: World, call: Call) {
  const { chat } = world.reader
  const room = call.part('room')
  const caller = callerOf(world, call)
  // Sealed boxes belong to no room, so there is no entry check, only a session. "sealed:" has 7
  // characters, and what follows is the id that keepBox stored under. An unknown id gives an empty
  // list.
  if (room.startsWith('sealed:')) {
    signedInCaller(world, call)
    return { messages: [], sealed: chat.boxes.get(room.slice(7)) ?? [] }
  }
  enter(chat, room, caller)
  // A side that is missing becomes 0 and then counts as not given.
  const [after, before] = ['after', 'before'].map((side) => Number(call.query.get(side)))
  const words = call.query.get('q')?.toLowerCase()
  const all = chat.messages.filter((message) => message.room === room && !message.hidden)
  // The server cannot look into encrypted bodies, so a search leaves those messages out.
  const found = words ? all.filter(({ body, enc }) => !enc && body.toLowerCase().includes(words)) : all
  const newest = all.at(-1)?.id
  // Opening the newest page, or asking for what came after an id, marks the room as read up to its
  // newest message. Scrolling back or searching does not, since the reader may not have seen the
  // end.
  if (caller && newest && !before && !words) settingsOf(chat, caller).read.set(room, newest)
  // If both sides are given, after wins. Going forward takes the oldest matches and going back the
  // latest, so pages join up: in a room with ids 1 to 200, before=141 gives 81 to 140.
  const wanted = after
    ? found.filter(({ id }) => id > after).slice(0, PAGE)
    : found.filter(({ id }) => !before || id < before).slice(-PAGE)
  return { messages: wanted.map((message) => shownTo(caller, message)), pins: [] }
}

export function messageRoutes(world: World): Routes {
  const { chat } = world.reader

  /** The message that a record names by `msg` or `id`, in the room of the path. */
  const named = (room: string, { msg, id }: Record<string, unknown>): ChatMessage => {
    // msg is compared with the random mid and id with the running number as text; id only counts
    // when msg is missing.
    const found = chat.messages.find((message) => (msg ? message.mid === msg : String(message.id) === id))
    // A message from another room is answered like one that does not exist. Otherwise somebody
    // could change it through a room they may enter.
    if (found?.room !== room) throw new Refused(404, { error: 'no such message' })
    return found
  }
  // The common path of all changes: signature, entry to the room, finding the message, the change
  // itself, then the news to all listeners. A change that throws ends the call before anything is
  // announced.
  const changing = (kind: string, change: (message: ChatMessage, given: ChatCall) => void) => async (call: Call) => {
    const room = call.part('room')
    const given = await signedCall(world, call, kind)
    enter(chat, room, given.caller)
    const message = named(room, given.record)
    change(message, given)
    announce(world, message)
    return { message: shownTo(given.caller, message) }
  }
  const ownOrMod = ({ from, room }: ChatMessage, caller: string) => {
    // Rooms that belong to no server have no mods, so there only the writer may change a message.
    const server = placeOf(chat, room)?.server
    if (from !== caller && !(server && isMod(server, caller))) throw new Refused(403, { error: 'That is not yours.' })
  }

  return {
    'GET /api/chat/rooms': (call) => {
      const caller = callerOf(world, call)
      return caller ? { rooms: roomsOf(world, caller), me: caller } : { rooms: [] }
    },
    'GET /api/chat/stream': (call) => {
      const caller = signedInCaller(world, call)
      // The stream's line is its own key in the map, so one person may listen from several devices
      // at once. The signal is read when the stream opens, which gives streams opened after a cut
      // the new one.
      return eventStream((line) => {
        chat.lines.set(line, caller)
        return () => void chat.lines.delete(line)
      }, chat.cut)
    },
    'GET /api/chat/dm/:who': (call) => {
      const caller = signedInCaller(world, call)
      const person = findPerson(world, call.part('who'))
      if (!person) throw new Refused(404, { error: 'no such person' })
      const { addr, name, handle, pub } = person
      return { room: directRoom(caller, addr), other: addr, otherName: name ?? handle, otherPub: pub }
    },
    'GET /api/chat/:room/messages': (call) => page(world, call),
    'POST /api/chat/:room/react': changing('morvik-chat-react', (message, { caller, record }) => {
      const emoji = String(record.emoji)
      // The caller is taken out first and added again unless the reaction is being removed, so
      // reacting twice counts once. With [a, b] and caller b, adding gives [a, b] and removing
      // gives [a].
      const others = (message.reactions?.[emoji] ?? []).filter((address) => address !== caller)
      const people = record.remove === '1' ? others : [...others, caller]
      const { [emoji]: _, ...rest } = message.reactions ?? {}
      // An emoji that nobody uses any more disappears instead of staying with an empty list.
      message.reactions = people.length > 0 ? { ...rest, [emoji]: people } : rest
    }),
    'POST /api/chat/:room/edit': changing('morvik-chat-edit', (message, { caller, record }) => {
      ownOrMod(message, caller)
      message.body = String(record.body ?? '')
    }),
    'POST /api/chat/:room/delete': changing('morvik-chat-delete', (message, { caller }) => {
      ownOrMod(message, caller)
      // The message stays in the list, so the ids go on rising and a repeated send still finds it.
      // page() leaves hidden ones out.
      message.hidden = true
    }),
    'POST /api/chat/:room/pin': changing('morvik-chat-pin', () => {}),
    'POST /api/chat/:room/typing': (call) => {
      enter(chat, call.part('room'), signedInCaller(world, call))
      return {}
    },
    'POST /api/chat/:room': async (call) => {
      const room = call.part('room')
      enter(chat, room, signedInCaller(world, call))
      const given = await signedCall(world, call, 'morvik-chat')
      // The signed room must be the one in the path, or a message signed for one room could be
      // posted in another.
      if (given.record.room !== room) throw new Refused(400, { error: 'That message was not signed for this room.' })
      return { message: storeMessage(world, room, given) }
    },
  }
}
