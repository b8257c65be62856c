// Keeps track of coins and nonces, which only one payment can take. An endpoint that has not heard of a payment offers
// the same ones to the next payment, and only one of the two would arrive.
import { now, timeSince } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'

/** How long an endpoint may take to hear of a payment that another endpoint was given. */
export const HEARD_MS = 120_000

/** The last payment that took each coin or nonce, or may have. */
const holders = new Map<string, { payment: unknown; at: number }>()

export function noteTaken(names: readonly string[], payment: unknown): void {
  for (const name of names) holders.set(name, { payment, at: now() })
}

/** Notes the payment again once it has been handed over, because that may take minutes. Leaves out refused payments. */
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

export function giveBack(names: readonly string[]): void {
  for (const name of names) holders.delete(name)
}

/**
 * Reserves coins or nonces (`names`) for a payment. Refuses if another payment may have taken one of them, until all
 * endpoints should have heard of that payment.
 */
export function take(names: readonly string[], payment: unknown, network: string): void {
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
