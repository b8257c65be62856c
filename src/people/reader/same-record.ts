// A record that was sent but not answered may have arrived all the same. So the very same record is sent again, and the network keeps it
// only once.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { currentSigner } from '../signer.ts'

/** How long a record is sent again: the network refuses records that were signed long ago. */
const SAME_MS = 300_000

type Send = () => Promise<unknown>

interface Unanswered {
  signedAt: number
  signed: Promise<Send>
}

/** By attempt, and then by signer and `what`. */
const unanswered = new WeakMap<object, Map<string, Unanswered>>()

/**
 * Signs a record and sends it. If the network neither took nor refused it, the next call with the same `attempt`, an equal `what` and the
 * same identity in front sends that record again instead of a new one.
 */
export async function sendSameRecord<Answer>(
  attempt: object,
  what: unknown,
  sign: () => Promise<() => Promise<Answer>>,
): Promise<Answer> {
  const signer = await currentSigner()
  const key = JSON.stringify([signer?.address, what])
  const open = unanswered.get(attempt) ?? new Map<string, Unanswered>()
  unanswered.set(attempt, open)
  const before = open.get(key)
  // This says something new, so forget the unanswered records: if they were sent again later, they would still count as said earlier.
  if (!before) open.clear()
  const isSame = before && timeSince(before.signedAt) < SAME_MS
  const mine = isSame ? before : { signedAt: now(), signed: sign() }
  open.set(key, mine)
  const send = await mine.signed.catch((error: unknown) => {
    open.delete(key)
    throw error
  })
  try {
    const answer = await send()
    open.delete(key)
    return answer as Answer
  } catch (error) {
    if (codeOf(error) === 'refused') open.delete(key)
    else open.set(key, mine)
    throw error
  }
}
