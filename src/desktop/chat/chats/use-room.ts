// The state of one open room: its newest messages, decrypted if this wallet has their key, and whether the user can
// write.
import { useEffect, useRef, useState } from 'react'
import { every, now } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import type { ChatMessage, ChatRoom } from '#common/types/chat.ts'
import { chatNetworkAgain } from '#people/chat/reading.ts'
import { readPage } from '#people/chat/rooms.ts'
import { handMissing } from '#people/chat/sealed/handing.ts'
import { heldKeys, holdsKey } from '#people/chat/sealed/room-keys.ts'
import { sendSealed } from '#people/chat/sealed/send.ts'
import { wordsOf } from '#people/chat/sealed/words.ts'
import { whenForgotten } from '#people/chat/whose.ts'
import { useSteady } from '#ui/use-steady.ts'
import { showRoom } from '../chat.ts'
import { type Line, mergeLines, settledTo, toLine, withoutGone } from '../lines/line.ts'
import { together } from '../lines/together.ts'
import { leaveRoom } from './rooms.ts'

const FIRST_LINES = 60
const LINES_MAX = 100
const HAND_OUT_EVERY_MS = 600_000
/** How long to expect new people after the user has made a link that lets them in. */
const INVITED_MS = 3_600_000
/** How often to look again for a missing key or for missing messages. */
const LOOK_AGAIN_MS = 30_000

/** Says in plain words that the user was removed from the conversation. Returns any other error as it is. */
const plainly = (error: unknown): unknown =>
  /not your conversation/i.test(messageOf(error))
    ? new Failure('refused', 'You are no longer in this conversation.', { cause: error })
    : error

/** When this device last tried to hand a room's key to members who lack it, by room. */
const handedAt = new Map<string, number>()
/** When the user last made a link that lets people into a room, by room. */
const invitedAt = new Map<string, number>()
whenForgotten(() => {
  handedAt.clear()
  invitedAt.clear()
})

const age = (times: ReadonlyMap<string, number>, room: string) => now() - (times.get(room) ?? Number.NEGATIVE_INFINITY)

/**
 * Call this when the user has made a link that lets people into the room. For the next hour, new members then get the
 * room's key within half a minute, as long as the room is open on this device.
 */
export const awaitGuests = (room: string): void => void invitedAt.set(room, now())

function serveOthers(room: string): void {
  const pause = age(invitedAt, room) < INVITED_MS ? LOOK_AGAIN_MS / 2 : HAND_OUT_EVERY_MS
  if (age(handedAt, room) <= pause) return
  handedAt.set(room, now())
  // If this fails, another member may hand the key out, or this device tries again half a minute later.
  handMissing(room).catch(() => handedAt.delete(room))
}

interface OpenedRoom {
  /** null until the room was read, or a new message came. */
  lines: readonly Line[] | null
  error: string | null
  /** When the shown messages were stored on this device, in unix seconds; null if they come from the network. */
  kept: number | null
  /** null until it is known. */
  canWrite: boolean | null
  say(body: string, attempt?: object): Promise<void>
  /** Call this after a key was made. Returns whether the user can write now. */
  lookForKey(): Promise<boolean>
  readAgain(): void
}

export function useRoom(place: ChatRoom, me: string): OpenedRoom {
  const { room, kind, otherPub } = place
  const other = kind === 'dm' ? otherPub : undefined
  const [lines, setLines] = useState<readonly Line[] | null>(null)
  const [error, setError] = useState<string | null>(null)
  const [kept, setKept] = useState<number | null>(null)
  const [canWrite, setCanWrite] = useState<boolean | null>(kind === 'dm' ? Boolean(otherPub) : null)
  const here = useRef(true)
  /**
   * The id of the newest message that came from the network. A message that the user has just sent doesn't count:
   * others may have written something before it that has not arrived yet.
   */
  const newest = useRef<number | null>(null)
  const hasHeard = useRef(false)
  /** Whether the latest reading came from the network, and not from the copy on this device. */
  const isFresh = useRef(false)
  const readings = useRef(0)
  const closed = useRef(new Map<number, ChatMessage>())

  const lineOf = async (message: ChatMessage): Promise<Line> => {
    const text = await wordsOf({ ...message, room }, other).catch(() => null)
    if (text === null) closed.current.set(message.id, message)
    else closed.current.delete(message.id)
    return toLine(message, text, me)
  }
  const isWaiting = () => canWrite === false || closed.current.size > 0
  const add = (added: readonly Line[]) => {
    if (here.current) setLines((old) => mergeLines(old ?? [], added, LINES_MAX))
  }

  const calls = useSteady({
    read: async () => {
      const mine = ++readings.current
      const settled = settledTo(lines ?? [])
      setError(null)
      try {
        const page = await readPage(room)
        const shown = page.messages.filter(({ hidden }) => !hidden).slice(-FIRST_LINES)
        const read = await Promise.all(shown.map(lineOf))
        if (!here.current) return
        setKept(page.kept ?? null)
        // If several readings overlap, only the latest counts here. An earlier one may lack the newest messages.
        if (mine === readings.current) isFresh.current = page.kept === undefined
        newest.current = Math.max(newest.current ?? 0, ...read.map(({ id }) => id))
        if (page.kept === undefined) setLines((old) => old && withoutGone(old, page.messages, settled))
        add(read)
      } catch (failure) {
        if (here.current) setError(messageOf(plainly(failure)))
      }
    },
    hear: async (message: ChatMessage) => {
      hasHeard.current = true
      setKept(null)
      newest.current = Math.max(newest.current ?? 0, message.id)
      if (message.hidden) {
        closed.current.delete(message.id)
        arriving.flush()
        setLines((old) => old?.filter(({ id }) => id !== message.id) ?? null)
      } else arriving.add(await lineOf(message))
    },
    add,
    readMissing: () => {
      if (isFresh.current) return
      chatNetworkAgain()
      void calls.read()
    },
    /** Returns whether the user can write. */
    lookForKey: async () => {
      const holds = await holdsKey(room).catch(() => false)
      if (!here.current) return holds
      setCanWrite(holds)
      if (holds) serveOthers(room)
      return holds
    },
    lookAgain: async () => {
      // Give the room's key to members who lack it. The last try may have failed, and until they have the key, they
      // can't read anything.
      if (canWrite) serveOthers(room)
      if (!isWaiting()) return
      await calls.lookForKey()
      await calls.openClosed()
    },
    openClosed: async () => {
      if (closed.current.size === 0) return
      await heldKeys(room)
      const opened = await Promise.all([...closed.current.values()].map(lineOf))
      const readable = opened.filter(({ words }) => words !== null)
      if (readable.length > 0) add(readable)
    },
  })

  const [arriving] = useState(() => together(calls.add))

  // biome-ignore lint/correctness/useExhaustiveDependencies: the screen is built again for each room.
  useEffect(() => {
    here.current = true
    const leave = showRoom({
      room,
      newest: () => newest.current,
      heard: (message) => void calls.hear(message),
      connected: () => {
        chatNetworkAgain()
        void calls.read()
      },
    })
    const reading = calls.read()
    const stops = [leave, every(LOOK_AGAIN_MS, calls.readMissing)]
    if (kind !== 'dm') {
      void Promise.all([reading, calls.lookForKey()]).then(calls.openClosed)
      stops.push(every(LOOK_AGAIN_MS, () => void calls.lookAgain()))
    }
    return () => {
      here.current = false
      for (const stop of stops) stop()
      if (hasHeard.current) leaveRoom(room)
    }
  }, [])

  return {
    lines,
    error,
    kept,
    canWrite,
    lookForKey: calls.lookForKey,
    readAgain: () => void calls.read(),
    say: async (body, attempt) => {
      const message = await sendSealed(place, body, attempt && { attempt }).catch((error) =>
        Promise.reject(plainly(error)),
      )
      add([toLine({ ...message, from: me }, body, me)])
    },
  }
}
