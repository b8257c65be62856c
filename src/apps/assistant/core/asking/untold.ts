// Payments that the reader has not been told about yet. Until it is told, it asks for the same money again.
import { ordersOf, type Paid } from '#common/paying/orders.ts'
import { type Read, record, text } from '#common/shape.ts'

/** `raw` is the transaction in hex; "" if it is not known. */
const Told = record({ persona: text, raw: text })
/** A payment that the reader has not been told about. Its `id` is the payer's identity address. */
export type UntoldPayment = Paid<Read<typeof Told>>

export const untold = ordersOf('answers', 'your payment', Told)

/** The oldest first. */
export const untoldOf = (payer: string): UntoldPayment[] => untold.paid(payer).toReversed()
