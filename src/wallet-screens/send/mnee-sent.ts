import { mneeMoney } from '#chains/catalogue/mnee-reader.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { NOT_AGAIN, wentOut } from './sent.tsx'

/** Tells the user how a payment in MNEE went, unless it failed. */
export function mneeSentText({ txid, ticketId, before }: MneeReceipt, dollars: number, to: string): string {
  // Check this first: `before` says that the payment was made earlier, but MNEE may still be sending it.
  if (ticketId && !txid)
    return `MNEE is still sending ${mneeMoney(dollars)} to ${to} (ticket ${ticketId}). It shows here once it is on chain.`
  return before === undefined ? `Sent ${mneeMoney(dollars)} MNEE to ${to}.` : `${wentOut(before)} ${NOT_AGAIN}`
}
