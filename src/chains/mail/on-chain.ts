// Anybody can invent thousands of payments, and hide a real one behind them. So if many wait, this file asks the chain
// which of them it has.
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { readTxid } from '#chain/tx/hex.ts'
import { toHex } from '#common/bytes.ts'
import { now, timeSince } from '#common/clock.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import type { PaymentToken } from './payment-token.ts'

/** Screens always list this many payments, so nobody has to ask about so few. */
const FEW = 20
/** How many payments to ask about at each look into the boxes: five requests. */
const ASKED_MAX = 100
/** When to ask again about a payment that was missing. Some wallets deliver the message before they send the payment. */
const AGAIN_MS = 600_000

/**
 * Returns a function that marks the payments that the chain has. It never waits for an answer: what the chain says now
 * is only seen at the next look.
 */
export function chainMarks(): (waiting: WaitingPayment[]) => WaitingPayment[] {
  // This is slow, so that the wallet's own requests are not refused for coming too fast.
  const explorer = new WhatsOnChain({ rps: 0.5 })
  /** By txid: a sender may use the id of a message again for another payment. */
  const askedAt = new Map<string, number>()
  const lastAsked = (txid: string) => askedAt.get(txid) ?? 0
  let isAsking = false
  const ask = async (waiting: WaitingPayment[]) => {
    const next = waiting
      .map(txidOf)
      .filter((txid) => !explorer.hasTx(txid) && timeSince(lastAsked(txid)) > AGAIN_MS)
      // Begin with the newest: the user may have just heard "I have sent it".
      .reverse()
      .sort((a, b) => lastAsked(a) - lastAsked(b))
      .slice(0, ASKED_MAX)
    for (const txid of next) askedAt.set(txid, now())
    isAsking = true
    await Promise.allSettled(explorer.chunk(next).map((part) => explorer.rawTxsBulk(part)))
    isAsking = false
  }
  return (waiting) => {
    if (waiting.length <= FEW) return waiting
    // Otherwise, a new payment would wait behind hundreds of questions about invented ones.
    if (!isAsking) void ask(waiting)
    return waiting.map((payment) => (explorer.hasTx(txidOf(payment)) ? { ...payment, isOnChain: true } : payment))
  }
}

const txidOf = ({ token }: WaitingPayment): string =>
  readTxid(toHex(Uint8Array.from((token as unknown as PaymentToken).transaction.slice(4, 36))), 0)
