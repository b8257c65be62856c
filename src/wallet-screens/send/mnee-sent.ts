import { mneeMoney } from '#chains/catalogue/mnee-reader.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { NOT_AGAIN, wentOut } from './sent.tsx'

/** What the user is told about a payment in MNEE that did not fail. */
export function mneeSentText({ txid, ticketId, before }: MneeReceipt, dollars: number, to: string): string {
  // This comes first: a user who has pressed again in the meantime hears about the same payment.
  if (ticketId && !txid)
    return `MNEE is still sending ${mneeMoney(dollars)} to ${to} (ticket ${ticketId}). It shows here once it is on chain.`
  return before === undefined ? `Sent ${mneeMoney(dollars)} MNEE to ${to}.` : `${wentOut(before)} ${NOT_AGAIN}`
}
