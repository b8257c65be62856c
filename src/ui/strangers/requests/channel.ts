// Answers the requests of one stranger's page, until the page is gone.
import { now, timeSince } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { pinnedOutpoint } from '#people/sites/chain-apps.ts'
import type { Asking, Fields, LateRequest, Question, Request, RequestTable } from './request.ts'

export type PageIdentity = Pick<Asking, 'name' | 'address' | 'proven' | 'voidKey'>

interface ChannelPorts {
  table: RequestTable
  page: PageIdentity
  ask: (question: Question) => Promise<boolean>
  /** Sends a message into the page's frame. */
  post: (message: object, transfer?: readonly ArrayBuffer[]) => void
}

export interface Channel {
  /** Takes a message from the page, and answers it if it is a request in the table; returns false if it is not. */
  hear(message: unknown): boolean
  end(): void
}

/**
 * How many requests of a page may run at once. Without a limit, a page could ask so many questions that its user can't
 * close it.
 */
const RUNNING_MAX = 30
const QUIET_AFTER_NO_MS = 5000
/**
 * When the user last said no to each page, by the page's `pageKey`. This outlives the channel, so a page can't ask
 * again immediately by loading itself again.
 */
const refusedAt = new Map<string, number>()

/**
 * Returns what identifies a page: its address or, for a .void site, its key, because all .void sites have the same
 * address.
 */
const pageKey = ({ address, voidKey }: PageIdentity): string => voidKey ?? address

const isFields = (message: unknown): message is Fields & { type: string } =>
  typeof message === 'object' && message !== null && 'type' in message && typeof message.type === 'string'

export function openChannel({ table, page, ask, post }: ChannelPorts): Channel {
  const going = new AbortController()
  let running = 0
  let lastQuestion: Promise<unknown> = Promise.resolve()

  const askNext = async (question: Question): Promise<boolean> => {
    const isQuiet = timeSince(refusedAt.get(pageKey(page)) ?? 0) < QUIET_AFTER_NO_MS
    if (going.signal.aborted || isQuiet) return false
    const yes = await ask({ from: page.name, ...question, gone: going.signal })
    if (yes) return !going.signal.aborted
    // If a page goes away while the user is being asked, that counts as a no, too. Otherwise, it could load itself
    // again and show the next question before anybody can answer.
    refusedAt.set(pageKey(page), now())
    return false
  }

  const asking: Asking = {
    ...page,
    ask: (question) => {
      const answer = lastQuestion.then(() => askNext(question))
      lastQuestion = answer.catch(() => {})
      return answer
    },
    tell: (message) => {
      if (!going.signal.aborted) post(message)
    },
    gone: going.signal,
  }

  const answer = async (request: Request | LateRequest, fields: Fields & { type: string }): Promise<void> => {
    const reply = { type: `${fields.type}-re`, id: fields.id }
    running++
    try {
      const { only, answer } = typeof request === 'function' ? (await request()).default : request
      if (only && !(page.proven && pinnedOutpoint(only) === page.address))
        throw new Failure('refused', 'Only the network’s own app may ask that.')
      if (running > RUNNING_MAX) throw new Failure('busy', 'That is too much at once.')
      const { value, transfer } = await answer(fields, asking)
      if (!going.signal.aborted) post({ ...reply, ok: true, value }, transfer)
    } catch (error) {
      if (!going.signal.aborted) post({ ...reply, ok: false, error: messageOf(error) })
    } finally {
      running--
    }
  }

  return {
    hear: (message) => {
      const request = isFields(message) && Object.hasOwn(table, message.type) ? table[message.type] : undefined
      if (!request || !isFields(message)) return false
      void answer(request, message)
      return true
    },
    end: () => going.abort(),
  }
}
