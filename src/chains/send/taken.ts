// Remembers which coins and nonces the latest payments have taken. An endpoint that has not heard of a payment yet
// offers the same coins to the next one, and only one of the two payments would arrive.
import { now, timeSince } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'

/** How long an endpoint may take to hear of a payment that another endpoint was given. */
export const HEARD_MS = 120_000

/** For each coin or nonce, the latest payment that may have taken it, and when. */
const holders = new Map<string, { payment: unknown; at: number }>()

export function noteTaken(names: readonly string[], payment: unknown): void {
  for (const name of names) holders.set(name, { payment, at: now() })
}

/**
 * Notes the payment again when it has been handed over, so that `HEARD_MS` begins then: handing over may take minutes.
 * Does not note a refused payment again.
 */
export async function noteAtEnd<Result>(
  names: readonly string[],
  payment: unknown,
  handingOver: Promise<Result>,
): Promise<Result> {
  const result = await handingOver.catch((failure: unknown) => {
    if (codeOf(failure) !== 'refused') noteTaken(names, payment)
    throw failure
  })
  noteTaken(names, payment)
  return result
}

export function release(names: readonly string[]): void {
  for (const name of names) holders.delete(name)
}

/**
 * Reserves coins or nonces (`names`) for a payment. Throws if another payment may have taken one of them less than
 * `HEARD_MS` ago, because some endpoints may not have heard of that payment yet.
 */
export function reserve(names: readonly string[], payment: unknown, network: string): void {
  if (names.some((name) => timeSince(holders.get(name)?.at ?? 0) < HEARD_MS))
    throw new Failure(
      'busy',
      `${network} does not count your last payment yet, so nothing was sent now. Try again in a minute.`,
    )
  noteTaken(names, payment)
}

/** Whether a later payment took one of these coins or nonces. */
export const isReplaced = (names: readonly string[], payment: unknown): boolean =>
  names.some((name) => holders.has(name) && holders.get(name)?.payment !== payment)
