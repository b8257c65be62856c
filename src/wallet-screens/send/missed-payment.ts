// A payment that went out after its sender had left the screen. The note of it is gone in seconds, and whoever missed it comes back
// and sends the same again: the first press then tells of the payment before, and the next one pays.
import { now, timeSince } from '#common/clock.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'

interface Sent {
  /** The wallets that paid. */
  from: readonly string[]
  to: string
  satoshis: number
  /** Typed in dollars, the same sum comes to other satoshis a minute later. */
  inDollars: boolean
}

/** Whoever sends the same later than this means another payment. */
const FORGET_MS = 10 * 60_000

const isSame = (one: Sent, other: Sent): boolean =>
  one.to === other.to &&
  one.from.join() === other.from.join() &&
  (one.satoshis === other.satoshis || (one.inDollars && other.inDollars && isSameMoney(one.satoshis, other.satoshis)))

/** Remembers the last such payment, and what came of it. */
export function missedPayment<Made>() {
  let last: { sent: Sent; made: Made; at: number } | null = null
  return {
    note(sent: Sent, made: Made): void {
      last = { sent, made, at: now() }
    },
    /** The payment before, when this is the same; it is told once. */
    take(sent: Sent): { made: Made; at: number } | null {
      const before = last
      last = null
      return before && timeSince(before.at) < FORGET_MS && isSame(before.sent, sent) ? before : null
    },
  }
}
