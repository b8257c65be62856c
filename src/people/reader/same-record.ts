// What was sent and not answered may have arrived all the same. Sent again it is the very same record, which the network keeps
// once.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { currentSigner } from '../signer.ts'

/** The network takes no record that was signed long ago. */
const SAME_MS = 300_000

type Send = () => Promise<unknown>

interface Unanswered {
  signedAt: number
  signed: Promise<Send>
}

/** By attempt, and then by who says what. */
const unanswered = new WeakMap<object, Map<string, Unanswered>>()

/**
 * Signs and sends. `attempt` stands for what the user sends: while it, `what` and the identity in front stay the same, the record
 * that was signed first goes out again, until the network takes or refuses it.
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
  // What is said by now comes after it: the older record, sent again, would not.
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
