// A payment that went out after its sender had left the screen. The note about it is gone in seconds, and a user who
// missed it may come back and send the same again. The first press then tells them about the earlier payment, and only
// the next one pays.
import { now, timeSince } from '#common/clock.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'

interface Sent {
  /** The wallets that paid. */
  from: readonly string[]
  to: string
  satoshis: number
  /** Whether the amount was typed in dollars. A minute later, the same dollars are a different number of satoshis. */
  inDollars: boolean
}

/** After this time, somebody who sends the same amount means another payment. */
const FORGET_MS = 10 * 60_000

const isSame = (one: Sent, other: Sent): boolean =>
  one.to === other.to &&
  one.from.join() === other.from.join() &&
  (one.satoshis === other.satoshis || (one.inDollars && other.inDollars && isSameMoney(one.satoshis, other.satoshis)))

/** Remembers the last payment that its sender may have missed, and what came of it. */
export function missedPayment<Made>() {
  let last: { sent: Sent; made: Made; at: number } | null = null
  return {
    note(sent: Sent, made: Made): void {
      last = { sent, made, at: now() }
    },
    /** Returns the earlier payment if `sent` is the same one, otherwise null. Forgets it either way. */
    take(sent: Sent): { made: Made; at: number } | null {
      const before = last
      last = null
      return before && timeSince(before.at) < FORGET_MS && isSame(before.sent, sent) ? before : null
    },
  }
}
