// Listens to the chat while the wallet is unlocked, even if the chat is closed. Keeps the newest lines of the general
// room, tells the open room what is said there, and notifies the user of messages in their other rooms.
import { every } from '#common/clock.ts'
import { readAs } from '#common/shape.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { type LiveEvent, listenToChat } from '#people/chat/live.ts'
import { picsIn } from '#people/chat/memes/references.ts'
import { chatNetworkAgain } from '#people/chat/reading.ts'
import { GENERAL, joinedServers, listRooms, listServers, readPage, readPrefs } from '#people/chat/rooms.ts'
import { personOf } from '#people/chat/sealed/members.ts'
import { wordsOf } from '#people/chat/sealed/words.ts'
import { Message } from '#people/chat/shapes.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { loadLook } from '#ui/look/look.ts'
import { postNotification } from '#ui/notices/notices.ts'
import { addLines, changeChat, chatNow, dropLine, roomInSight } from '../chat.ts'
import { roomTitle } from '../chats/rooms.ts'
import { heardTo, type Line, lineText, senderName, settledTo, toLine, withoutGone } from '../lines/line.ts'
import { together } from '../lines/together.ts'
import { type Around, isMuted, isWorthANotice, placeOfRoom } from './notify.ts'

const FIRST_LINES = 40
const AROUND_EVERY_MS = 600_000
const SEEN_MAX = 3_000
/** Thousands of strangers may have written, and that many notices would stop the page for seconds. */
const TOLD_AT_ONCE = 50

async function lineOf(message: ChatMessage): Promise<Line> {
  const text = await wordsOf(message).catch(() => null)
  return toLine(message, text ?? '', chatNow().me)
}

/** Reads the general room. Afterwards, `isRead` says whether that worked. */
export async function readGeneral(): Promise<void> {
  const { me, lines: before } = chatNow()
  const settled = settledTo(before)
  changeChat({ isRead: null })
  try {
    const { messages, kept = null } = await readPage(GENERAL)
    const said = messages.filter(({ hidden }) => !hidden)
    const lines = await Promise.all(said.slice(-FIRST_LINES).map(lineOf))
    if (chatNow().me !== me) return
    if (kept === null) changeChat({ lines: withoutGone(chatNow().lines, messages, settled) })
    addLines(lines)
    changeChat({ isRead: true, kept })
  } catch {
    changeChat({ isRead: false })
  }
}

/** Reads the general room again if the last reading failed, or only found the copy on this device. */
function readAgain(): void {
  const { isRead, kept } = chatNow()
  if (isRead !== false && kept === null) return
  chatNetworkAgain()
  void readGeneral()
}

/**
 * Reads what decides about notices: the servers, and the user's settings and names. Whatever can't be read stays as it
 * was.
 */
async function lookAround(around: Around): Promise<void> {
  const keep = async <Value>(read: Promise<Value>, take: (value: Value) => void) => {
    const value = await read.catch(() => null)
    if (value !== null) take(value)
  }
  const { me } = chatNow()
  await Promise.all([
    keep(listServers(), (servers) => {
      for (const server of servers) around.servers.set(server.slug, server)
    }),
    keep(joinedServers(), (joined) => {
      around.joined = new Set(joined)
    }),
    keep(readPrefs(), (prefs) => {
      around.prefs = prefs
    }),
    me &&
      keep(personOf(me), ({ name, handle, number }) => {
        const numbers = number === null ? [] : [`#${number}`, `${number}`]
        around.names = [name, handle, ...numbers, me].flatMap((known) => known?.toLowerCase() ?? [])
      }),
  ])
}

/** Listens until the returned function is called. */
export function listenForUser(): () => void {
  const around: Around = {
    servers: new Map(),
    joined: new Set(),
    prefs: { servers: new Map(), rooms: new Map() },
    names: [],
  }
  const seen = new Set<number>()
  /** For each room, the time of the newest message that needs no notice any more, in unix seconds. */
  const told = new Map<string, number>()
  let looking: Promise<void> | null = null
  /** Calls `lookAround`. Messages may come from many unknown rooms at once, and all of them wait for the same call. */
  const look = (): Promise<void> => {
    looking ??= lookAround(around).finally(() => {
      looking = null
    })
    return looking
  }
  const arriving = together<Line>((lines) => ended || addLines(lines))
  const ends: (() => void)[] = []
  let ended = false
  /** What to write into notices about messages that came before the connection was made. */
  let missed = 'while Quenrix was shut'
  /** Whether no connection has been made yet. Just before the first one, the general room is read anyway. */
  let isFirst = true

  const isNews = (id: number): boolean => {
    if (seen.has(id)) return false
    if (seen.size >= SEEN_MAX) seen.clear()
    seen.add(id)
    return true
  }

  /** Adds quiet notices of the direct messages that came while this device was not listening. */
  async function tellUnread(meanwhile: string): Promise<void> {
    if (loadLook().chatBar === 'off') return
    const { rooms, kept } = await listRooms()
    if (ended || kept !== undefined) return
    const saidAt = ({ last }: ChatRoom) => last?.ts ?? 0
    const isUntold = (one: ChatRoom) => {
      const { room, unread = 0 } = one
      const isTold = saidAt(one) <= (told.get(room) ?? -1)
      told.set(room, saidAt(one))
      const isQuiet = isMuted(around.prefs.rooms.get(room)) || roomInSight()?.room === room
      return room.startsWith('dm:') && unread > 0 && !isTold && !isQuiet
    }
    const newestLast = rooms.filter(isUntold).sort((a, b) => saidAt(a) - saidAt(b))
    for (const one of newestLast.slice(-TOLD_AT_ONCE))
      postNotification({
        app: 'varnok',
        key: `unread:${one.room}:${one.unread}:${saidAt(one)}`,
        quiet: true,
        go: { room: one.room },
        title: `${one.unread} new from ${roomTitle(one)}`,
        body: meanwhile,
      })
  }

  async function tell(room: string, message: ChatMessage): Promise<void> {
    const slug = /^b:([^/]+)/.exec(room)?.[1]
    const isUnknown = () => slug !== undefined && !around.servers.has(slug)
    if (isUnknown()) await look()
    // If the room is still unknown, read once more: the first reading may have begun before the room was made.
    if (isUnknown()) await look()
    const text = await wordsOf(message).catch(() => null)
    const { chatBar } = loadLook()
    if (ended || chatBar === 'off' || !isWorthANotice(room, text, around) || roomInSight()?.room === room) return
    const isPublic = slug !== undefined && around.servers.get(slug)?.private === false
    const { words, refs } = picsIn(text)
    const said = text === null ? '🔐 a sealed message' : lineText({ words, pics: refs })
    postNotification({
      app: 'varnok',
      key: `m${message.id}`,
      go: { room, isPublic },
      title: `${senderName(message)} · ${placeOfRoom(room, around.servers)}`,
      body: chatBar === 'words' ? said : '',
      pic: message.anon ? null : quietPicture(picUrl(message.pfp)),
    })
  }

  function hear(event: LiveEvent): void {
    const msg = readAs(Message, event.msg)
    if (!msg || ended) return
    const room = String(event.room || msg.room)
    const message = { ...msg, room }
    if (room === GENERAL) {
      isNews(message.id)
      if (chatNow().kept !== null) changeChat({ kept: null })
      // If a message can't be shown, only log that, so that the others are still shown.
      if (message.hidden) {
        arriving.flush()
        dropLine(message.id)
      } else lineOf(message).then(arriving.add, console.error)
      return
    }
    const open = roomInSight()
    if (open?.room === room) open.heard(message)
    const isOld = !isNews(message.id)
    told.set(room, Math.max(message.ts, told.get(room) ?? 0))
    if (isOld || message.hidden || loadLook().chatBar === 'off' || message.from === chatNow().me) return
    void tell(room, message).catch(console.error)
  }

  /**
   * Returns the id of the newest message in the general room and in the open room. `listenToChat` calls this at each
   * connection, and reports what came after those messages.
   */
  function shown(): Map<string, number> {
    const newest = heardTo(chatNow().lines)
    const open = roomInSight()
    const last = open?.newest() ?? null
    // Read both rooms again, because messages may have been added or deleted since the last reading. At the first
    // connection, this is not necessary for the general room: it has just been read.
    open?.connected()
    if (isFirst && newest !== undefined) readAgain()
    else {
      chatNetworkAgain()
      void readGeneral()
    }
    isFirst = false
    // Missed messages are only reported for these two rooms. This tells the user about direct messages in the others.
    void tellUnread(missed).catch(() => {})
    missed = 'while there was no connection'
    return new Map([
      ...(newest === undefined ? [] : [[GENERAL, newest] as const]),
      ...(open && last !== null ? [[open.room, last] as const] : []),
    ])
  }

  async function begin(): Promise<void> {
    await readGeneral()
    await lookAround(around)
    if (ended) return
    ends.push(
      every(AROUND_EVERY_MS, () => {
        void lookAround(around)
        readAgain()
      }),
    )
    window.addEventListener('online', readAgain)
    ends.push(() => window.removeEventListener('online', readAgain))
    ends.push(listenToChat(hear, shown))
  }

  void begin()
  return () => {
    ended = true
    for (const end of ends) end()
  }
}
