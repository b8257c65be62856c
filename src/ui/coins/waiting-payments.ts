// Payments that wait until the user takes them or sends them back. All screens share one list of them.
import { useEffect, useSyncExternalStore } from 'react'
import { every, later } from '#common/clock.ts'
import { codeOf, messageOf, plainErrorText } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { newListeners } from '#common/listeners.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { loadFaces } from '#people/faces.ts'
import { addressOfKey } from '#people/known-person.ts'
import { useRowsMoved } from '../lists/use-rows-moved.ts'

interface WaitingPayments {
  /** null before the first answer. */
  list: readonly WaitingPayment[] | null
  /** Why the list could not be read. */
  unread: string | null
  /** Payments being taken or sent back, by message id. They can't be pressed until that is over. */
  working: ReadonlySet<string>
  /** The latest news about a payment that the user pressed, such as "Taking it…" or "Sent back." */
  said: string | null
}

/** How long to show what became of a payment. */
const SAID_SEEN_MS = 12_000

const NOTHING: WaitingPayments = { list: null, unread: null, working: new Set(), said: null }

let current = NOTHING
let identity = 0
let reading = 0
const listeners = newListeners()

function set(change: Partial<WaitingPayments>): void {
  current = { ...current, ...change }
  listeners.tell()
}

/**
 * The list has at most this many payments, and as many again that the chain has. The others follow once these are dealt
 * with.
 */
const LISTED_MAX = 20

/**
 * Anybody can invent thousands of payments. They would push the wallet's buttons off the screen, and stop the page. So
 * if there are many, one payment from each sender comes first, beginning with people who have a profile. Above these
 * are the largest payments that the chain has: to hide one of them, a cheat would have to pay the user more.
 */
async function firstOf(list: readonly WaitingPayment[]): Promise<readonly WaitingPayment[]> {
  if (list.length <= LISTED_MAX) return list
  const faces = await loadFaces()
  const likely = list.filter(({ sender, isReturned }) => isReturned || faces?.has(addressOfKey(sender)))
  const bySender = new Map([...likely, ...list].map((payment) => [payment.sender, payment]))
  const first = [...new Set([...bySender.values(), ...likely, ...list])].slice(0, LISTED_MAX)
  const real = list.filter(({ isOnChain }) => isOnChain).sort((a, b) => b.token.amount - a.token.amount)
  return [...new Set([...real.slice(0, LISTED_MAX), ...first])]
}

/** Reads the list again, and returns it; null if it could not be read. */
export async function readWaitingPayments(): Promise<readonly WaitingPayment[] | null> {
  const run = ++reading
  try {
    const answer: unknown = await window.quenrix.pay.waiting(hosts.reader)
    const list = await firstOf(Array.isArray(answer) ? answer : [])
    if (run === reading) set({ list, unread: null })
    return list
  } catch (failure) {
    if (run === reading) set({ unread: plainErrorText(messageOf(failure)) })
    return null
  }
}

/**
 * Call this when the wallet locks or another identity signs, because the listed payments were sent to the earlier
 * identity.
 */
export function forgetWaitingPayments(): void {
  identity += 1
  reading += 1
  set(NOTHING)
}

async function settle(payment: WaitingPayment, how: 'accept' | 'decline', done: string): Promise<boolean> {
  // Leave out what may differ the next time that the list is read. The wallet only recognises a second press if it gets
  // exactly the same payment.
  const { isReturned: _, isOnChain: __, ...asked } = payment
  const { messageId } = payment
  if (current.working.has(messageId)) return false
  const owner = identity
  const tell = (change: Partial<WaitingPayments>) => {
    if (owner === identity) set(change)
  }
  tell({
    working: new Set([...current.working, messageId]),
    said: how === 'accept' ? 'Taking it…' : 'Sending it back…',
  })
  let settled = true
  let outcome = done
  /** Whether the money went where the user wanted it to go. */
  let hasMoved = true
  try {
    hasMoved = (await window.quenrix.pay[how](hosts.reader, asked)) !== false
    if (!hasMoved) outcome = 'That was too little to send back, so it was only taken off your list.'
  } catch (failure) {
    settled = hasMoved = codeOf(failure) === 'payee-untold'
    outcome = settled
      ? 'Sent back, but they could not be told yet. Quenrix keeps trying.'
      : plainErrorText(messageOf(failure))
  }
  // Remove the payment from the list at once. Then nobody can press it again, even if the list can't be read now.
  if (settled) tell({ list: current.list?.filter((one) => one.messageId !== messageId) ?? null })
  tell({ said: outcome })
  tell({ working: new Set([...current.working].filter((id) => id !== messageId)) })
  // Users must not miss that their money has not moved, so that stays until they leave the screen.
  if (hasMoved) later(SAID_SEEN_MS, () => current.said === outcome && tell({ said: null }))
  if (owner === identity) await readWaitingPayments()
  return settled
}

const TAKEN_SEEN_MS = 2_500

interface Options {
  /** What to say about a payment that was taken: "1,000 sats are yours." */
  taken: (payment: WaitingPayment) => string
  /** Called a moment after a payment was taken, when its coins can be seen. */
  onTaken?: () => void
  /** When this changes, the list is read again. */
  version?: number
}

/** How often to look for new payments. Somebody next to the user may say "I have sent it" at any moment. */
const LOOK_EVERY_MS = 30_000

/**
 * Returns the payments that wait. They are read when the component appears, after a resync, and every 30 seconds while
 * the page is in sight.
 */
export function useWaitingPayments({ taken, onTaken, version }: Options) {
  const state = useSyncExternalStore(listeners.subscribe, () => current)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another version asks for another reading.
  useEffect(() => {
    const look = () => void readWaitingPayments()
    look()
    const stopListening = listen('quenrix:resynced', look)
    const stopLooking = every(LOOK_EVERY_MS, () => document.hidden || look())
    return () => {
      stopListening()
      stopLooking()
      // By now, the user has seen what became of the last payment.
      if (current.working.size === 0) set({ said: null })
    }
  }, [version])
  const isMoved = useRowsMoved(state.list?.map(({ messageId }) => messageId) ?? [])
  return {
    ...state,
    /** Whether to ignore presses for a moment. */
    isMoved,
    accept: async (payment: WaitingPayment) => {
      const isTaken = await settle(payment, 'accept', taken(payment))
      if (isTaken && onTaken) later(TAKEN_SEEN_MS, onTaken)
      return isTaken
    },
    decline: (payment: WaitingPayment) => settle(payment, 'decline', 'Sent back.'),
  }
}
