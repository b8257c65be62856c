// Payments that the reader was not told of yet: it knows a payment by nothing else, and would ask for the same money again.
import { ordersOf, type Paid } from '#common/paying/orders.ts'
import { type Read, record, text } from '#common/shape.ts'

/** `raw`: the transaction, hex; "" when it is not known. */
const Told = record({ persona: text, raw: text })
/** Its id is the identity address of who paid. */
export type UntoldPayment = Paid<Read<typeof Told>>

export const untold = ordersOf('answers', 'your payment', Told)

/** The oldest first. */
export const untoldOf = (payer: string): UntoldPayment[] => untold.paid(payer).toReversed()
