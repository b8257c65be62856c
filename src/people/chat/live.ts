// Reports new chat messages as they arrive. After an interruption, also reports the messages that were missed in the
// open rooms, in order.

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

/** How many pages of missed messages to read before they are reported. */
const PAGES_MAX = 20

/**
 * `{ room, msg }` is a new or changed message. If `msg.hidden` is set, the message has to be removed. `{ view }` means
 * that the user has switched to an ordinary member's view of the network, or back. All other events come from the
 * reader as they are.
 */
export type LiveEvent = Readonly<Record<string, unknown>>

/** The id of the newest message that the listener has, for each room. */
type LastIds = ReadonlyMap<string, number>

const idOf = (message: unknown): number => Number(pick(message, 'id'))

async function readMessages(room: string, query: string): Promise<unknown[]> {
  const { messages } = await readFresh(messagesPath(room, query))
  return (Array.isArray(messages) ? messages : [])
    .filter((message) => Number.isFinite(idOf(message)))
    .sort((a, b) => idOf(a) - idOf(b))
}

/**
 * Returns the messages of a room that are newer than the id `last`, oldest first. Reads up to `PAGES_MAX` pages. If the
 * reader sends the newest first, reads all of them, or until `isOver` returns true.
 */
async function messagesSince(room: string, last: number, isOver: () => boolean): Promise<unknown[]> {
  const found = await readMessages(room, `?after=${last}`)
  let page = found
  let pages = 1
  for (; page.length >= PAGE_MESSAGES && pages < PAGES_MAX; pages++) {
    page = await readMessages(room, `?after=${idOf(found.at(-1))}`)
    found.push(...page)
  }
  // Some readers answer `after` with the newest messages, and not with the next ones. So also read backwards until
  // `last`, or the conversation would have a gap.
  for (let more = pages > 1 && pages < PAGES_MAX; more && !isOver(); ) {
    const first = idOf(found[0])
    page = await readMessages(room, `?before=${first}`)
    const missed = page.filter((message) => idOf(message) > last && idOf(message) < first)
    found.unshift(...missed)
    more = missed.length >= PAGE_MESSAGES
  }
  return found
}

/** Like `messagesSince`, but without a limit. Returns the messages in batches, since there may be thousands. */
async function* missedMessages(room: string, last: number, isOver: () => boolean): AsyncGenerator<unknown[]> {
  let from = last
  for (;;) {
    // After a failed request, the chat does not ask the network for half a minute. End that pause.
    chatNetworkAgain()
    const batch = await messagesSince(room, from, isOver)
    yield batch
    const newest = idOf(batch.at(-1))
    if (batch.length < PAGES_MAX * PAGE_MESSAGES || newest <= from) return
    from = newest
  }
}

/**
 * Calls `heard` for everything that happens in the active identity's rooms. Returns a function that stops this. `shown`
 * returns the open rooms with their newest message; after an interruption, missed messages are reported for these
 * rooms.
 */
export function listenToChat(heard: (event: LiveEvent) => void, shown: () => LastIds): () => void {
  /**
   * New events of rooms whose missed messages are still being read. These events are reported after the missed
   * messages.
   */
  const waiting = new Map<unknown, LiveEvent[]>()
  let run = 0

  function tell(event: LiveEvent): void {
    try {
      heard(event)
    } catch (error) {
      // Go on with the next message if the listener fails for this one.
      console.error(error)
    }
  }

  function release(room: string, told = new Set<string>()): void {
    const events = waiting.get(room) ?? []
    waiting.delete(room)
    for (const event of events) if (!told.has(JSON.stringify(event.msg))) tell(event)
  }

  /** Reports the messages that were missed. Returns false if this has to be tried again. */
  async function catchUp(): Promise<boolean> {
    const mine = ++run
    const rooms = new Map(shown())
    for (const room of rooms.keys()) waiting.set(room, waiting.get(room) ?? [])
    for (const room of waiting.keys()) if (!rooms.has(String(room))) release(String(room))
    let done = true
    for (const [room, last] of rooms) {
      const told = new Set<string>()
      try {
        for await (const missed of missedMessages(room, last, () => mine !== run)) {
          if (mine !== run) return true
          for (const msg of missed) {
            tell({ room, msg })
            told.add(JSON.stringify(msg))
          }
        }
      } catch (error) {
        if (mine !== run) return true
        // If the user was removed from this room, nothing was missed.
        if (codeOf(error) !== 'refused') {
          done = false
          continue
        }
      }
      release(room, told)
    }
    return done
  }

  const stream: EventStream = listenToEvents(
    async () => {
      // While the wallet is locked, don't listen, even if the old session is still valid.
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

  const reopen = () => stream.renew()
  const endings = [
    stream.close,
    listen('quenrix:signer', reopen),
    // While its user was away, a phone may have ended the connection without telling the page.
    listen('quenrix:front', (front) => front && reopen()),
    onViewAsMember((on) => {
      tell({ view: on ? 'member' : null })
      reopen()
    }),
  ]
  // When the phone is online again, make a new connection: the old one may be dead.
  window.addEventListener('online', reopen)
  return () => {
    run++
    window.removeEventListener('online', reopen)
    for (const end of endings) end()
  }
}
