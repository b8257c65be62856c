import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { type Paid, signedAt } from '#common/paying/orders.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'

/**
 * Whether an order may be paid again although a payment for it was signed: either that payment never went out, or the
 * wallet makes sure that only one of the two can count. Throws if nobody can say.
 */
export async function mayPayAgain(order: Paid<unknown>): Promise<boolean> {
  if (await rawTransaction(order.txid)) return false
  if (!mayBeOnItsWay(signedAt(order))) return true
  // The services may not know the payment yet. If the wallet no longer lists it as unsure or unsent, paying again would
  // make a second payment.
  const { unsure = [], unsent = [] } = await window.quenrix.wallet.state()
  return [...unsure, ...unsent].some(({ txid }) => txid === order.txid)
}
