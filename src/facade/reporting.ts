import { codeOf, type FailureCode, messageOf } from '#common/errors.ts'

/** Words of failures that the user caused, or that the app causes on purpose. The log need not hear of them. */
const NO_NEWS = /declin|cancel|denied|rejected by the user|\blocked|unlock first|wrong password|password is wrong/i

/**
 * Failures that are part of a call's normal work, so they are not reported. Each names the call and words of the
 * message.
 */
const EXPECTED_FAILURES: readonly (readonly [call: string, words: string])[] = [
  ['wallet:dmUnlock', 'decryption failed'],
]

/**
 * Failures that are no fault of the program: the user asked for something that is not possible. They are not reported,
 * because the message often says whom or what the user meant.
 */
const NO_FAULT: ReadonlySet<FailureCode | null> = new Set<FailureCode>([
  'not-found',
  'invalid',
  'short-of-coins',
  'taken',
])

const isExpectedFailure = (call: string, error: unknown): boolean =>
  NO_FAULT.has(codeOf(error)) ||
  EXPECTED_FAILURES.some(([name, words]) => name === call && messageOf(error).toLowerCase().includes(words))

/** Sends a failure to the log unless it speaks of a decline, a lock or a wrong password. */
export function reportFailure(where: string, message: string): void {
  if (NO_NEWS.test(message)) return
  try {
    window.reportToLog?.(where, message)
  } catch {
    // A log that fails must not get in the way of what it reports on.
  }
}

/**
 * Changes the members of a group so that a failure is reported under "<group>:<member>", unless it was expected. The
 * caller gets the failure either way.
 */
export function reported<Group extends object>(name: string, group: Group): Group {
  const wrap = (member: string, call: (...args: unknown[]) => unknown) => {
    const where = `${name}:${member}`
    const tell = (error: unknown): never => {
      if (!isExpectedFailure(where, error)) reportFailure(where, messageOf(error))
      throw error
    }
    return function (this: unknown, ...args: unknown[]): unknown {
      try {
        const answer = call.apply(group, args)
        return answer instanceof Promise ? answer.catch(tell) : answer
      } catch (error) {
        return tell(error)
      }
    }
  }
  for (const [member, value] of Object.entries(group))
    if (typeof value === 'function') Reflect.set(group, member, wrap(member, value as (...args: unknown[]) => unknown))
  return group
}
