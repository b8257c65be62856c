// Sends a signed record again if its answer was lost. The network recognises it, and stores it only once.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { currentSigner } from '../signer.ts'

/** For how long the same record is sent again. The network refuses old records. */
const SAME_MS = 300_000

type Send = () => Promise<unknown>

interface Unanswered {
  signedAt: number
  signed: Promise<Send>
}

/** The records that may not have arrived. They are grouped by `attempt`, and then by signer and content. */
const unanswered = new WeakMap<object, Map<string, Unanswered>>()

/**
 * Signs a record and sends it. If the answer gets lost, call this again within five minutes, with the same `attempt`
 * and an equal `what`: it then sends the same record, and not a new one.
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
  // The user has moved on to something new, so forget the old records. If one of them were sent again later, it would
  // still have its old time, as if it had been said earlier.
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
