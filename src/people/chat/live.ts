// Tells what is said in the chat now, from the reader's live stream. After every break it also tells what was missed, in order and once.

import { codeOf, Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { type EventStream, listenToEvents } from '#reader/event-stream.ts'
import { onViewAsMember, viewingAsMember } from '#reader/view-as-member.ts'
import { dropReaderSession, openReaderSession } from '../reader/session.ts'
import { messagesPath } from './forms.ts'
import { chatNetworkAgain, readFresh } from './reading.ts'
import { PAGE_MESSAGES } from './rooms.ts'
import { chatOwner } from './whose.ts'

/** How many pages are caught up on after a break. Beyond that, the user has to scroll back. */
const PAGES_MAX = 20

/**
 * `{ room, msg }` for a new or changed message; `{ view }` when the member view is switched; any other event is as the reader sends it. If
 * a message comes again, it replaces the earlier one; if it is `hidden`, it has to go.
 */
export type LiveEvent = Readonly<Record<string, unknown>>

/** Room → id of the newest message that the listener has. */
type LastIds = ReadonlyMap<string, number>

const idOf = (message: unknown): number => Number(pick(message, 'id'))

async function readMessages(room: string, query: string): Promise<unknown[]> {
  const { messages } = await readFresh(messagesPath(room, query))
  return (Array.isArray(messages) ? messages : [])
    .filter((message) => Number.isFinite(idOf(message)))
    .sort((a, b) => idOf(a) - idOf(b))
}

/** The messages of a room after an id, oldest first. Reads at most `PAGES_MAX` pages. */
async function messagesSince(room: string, last: number): Promise<unknown[]> {
  const found = await readMessages(room, `?after=${last}`)
  let page = found
  let pages = 1
  for (; page.length >= PAGE_MESSAGES && pages < PAGES_MAX; pages++) {
    page = await readMessages(room, `?after=${idOf(found.at(-1))}`)
    found.push(...page)
  }
  // Some readers answer with the newest messages after the id, so older ones may be missing. Look for them before the first page.
  for (let more = pages > 1; more && pages < PAGES_MAX; pages++) {
    page = await readMessages(room, `?before=${idOf(found[0])}`)
    const missed = page.filter((message) => idOf(message) > last)
    found.unshift(...missed)
    more = missed.length >= PAGE_MESSAGES
  }
  return found
}

/**
 * Tells what happens in all rooms of the identity in front, until you call the returned function. `shown` returns the rooms on the screen,
 * each with the id of its newest message. After every break, the listener gets what was said in these rooms in the meantime.
 */
export function listenToChat(heard: (event: LiveEvent) => void, shown: () => LastIds): () => void {
  /** New events of rooms that are still being caught up on. They wait until the missed messages have been told. */
  const waiting = new Map<unknown, LiveEvent[]>()
  let run = 0

  function tell(event: LiveEvent): void {
    try {
      heard(event)
    } catch (error) {
      // An error with one message must not cost the others.
      console.error(error)
    }
  }

  function release(room: string, told = new Set<string>()): void {
    const events = waiting.get(room) ?? []
    waiting.delete(room)
    for (const event of events) if (!told.has(JSON.stringify(event.msg))) tell(event)
  }

  /** Returns whether all rooms could be read. */
  async function catchUp(): Promise<boolean> {
    const mine = ++run
    const rooms = new Map(shown())
    for (const room of rooms.keys()) waiting.set(room, waiting.get(room) ?? [])
    for (const room of waiting.keys()) if (!rooms.has(String(room))) release(String(room))
    let done = true
    for (const [room, last] of rooms) {
      // Even if the last room could not be read, ask the network for this one, not the copies on this device.
      chatNetworkAgain()
      const missed = await messagesSince(room, last).catch((error: unknown) =>
        // People who were removed from a room have nothing to catch up on there.
        codeOf(error) === 'refused' ? [] : null,
      )
      if (mine !== run) return true
      done &&= missed !== null
      if (!missed) continue
      for (const msg of missed) tell({ room, msg })
      release(room, new Set(missed.map((msg) => JSON.stringify(msg))))
    }
    return done
  }

  const stream: EventStream = listenToEvents(
    async () => {
      // The last session would still work, but a locked wallet must not hear anything.
      if (!(await chatOwner())) throw new Failure('locked', 'unlock first')
      const { token } = await openReaderSession()
      const view = viewingAsMember() ? '&view=member' : ''
      return `${hosts.reader}/api/chat/stream?session=${encodeURIComponent(token)}${view}`
    },
    {
      opened: () => void catchUp().then((done) => done || stream.reopen()),
      refused: () => dropReaderSession(),
      lost: () => {
        run++
      },
      event: (_, data) => {
        if (typeof data !== 'object' || data === null) return
        const event = data as LiveEvent
        const before = waiting.get(event.room)
        if (before) before.push(event)
        else tell(event)
      },
    },
  )

  const reopen = () => stream.reopen()
  const endings = [
    stream.close,
    listen('quenrix:signer', reopen),
    onViewAsMember((on) => {
      tell({ view: on ? 'member' : null })
      reopen()
    }),
  ]
  // Once the phone is online again, don't wait for the next try.
  window.addEventListener('online', reopen)
  return () => {
    run++
    window.removeEventListener('online', reopen)
    for (const end of endings) end()
  }
}
