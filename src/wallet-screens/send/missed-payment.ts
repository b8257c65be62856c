// Remembers a payment that went out after the user had left the send screen. If they don't know about it and try to pay
// again, the first try only shows them the earlier payment.
import { now, timeSince } from '#common/clock.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'

interface Sent {
  /** The wallets that paid. */
  from: readonly string[]
  to: string
  satoshis: number
  /** Whether the user typed the amount in dollars. The satoshis then differ a little when they type it again. */
  inDollars: boolean
}

/** After this time, a second payment of the same amount is a new one. */
const FORGET_MS = 10 * 60_000

const isSame = (one: Sent, other: Sent): boolean =>
  one.to === other.to &&
  one.from.join() === other.from.join() &&
  (one.satoshis === other.satoshis || (one.inDollars && other.inDollars && isSameMoney(one.satoshis, other.satoshis)))

/** Remembers one payment that the user may not have noticed. */
export function missedPayment<Made>() {
  let last: { sent: Sent; made: Made; at: number } | null = null
  return {
    note(sent: Sent, made: Made): void {
      last = { sent, made, at: now() }
    },
    /** Returns the remembered payment if `sent` repeats it; otherwise null. Forgets it either way. */
    take(sent: Sent): { made: Made; at: number } | null {
      const before = last
      last = null
      return before && timeSince(before.at) < FORGET_MS && isSame(before.sent, sent) ? before : null
    },
  }
}
