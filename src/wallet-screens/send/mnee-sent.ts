import { mneeMoney } from '#chains/catalogue/mnee-reader.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { NOT_AGAIN, wentOut } from './sent.tsx'

/** How a payment in MNEE is told that did not fail. */
export function mneeSentText({ txid, ticketId, before }: MneeReceipt, dollars: number, to: string): string {
  // First: whoever pressed again meanwhile hears of the same payment.
  if (ticketId && !txid)
    return `MNEE is still sending ${mneeMoney(dollars)} to ${to} (ticket ${ticketId}). It shows here once it is on chain.`
  return before === undefined ? `Sent ${mneeMoney(dollars)} MNEE to ${to}.` : `${wentOut(before)} ${NOT_AGAIN}`
}
