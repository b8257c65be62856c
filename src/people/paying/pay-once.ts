// Payments that can be repeated safely. The wallet remembers each one: if the answer was lost and the user tries again,
// the same payment is sent, so they only pay once.
import { txidOfBefore } from '#common/errors.ts'
import type { ScriptOutput, SendRequest } from '#common/types/payments.ts'

export interface PaidOnce {
  txid: string
  /** Whether the payment had already been made earlier, so that nothing was paid now. */
  isFromBefore: boolean
}

/** The text for the user if `isFromBefore` is set. `what` names the payment, such as "Your tip". */
export const alreadyPaid = (what: string): string =>
  `${what} had already been paid, so nothing was paid now. Do it again to pay a second time.`

/** Makes a payment. For another try, pass exactly the same `wish`, or the user pays twice. */
export async function payOnce(wish: (SendRequest & { noCover?: boolean }) | ScriptOutput[]): Promise<PaidOnce> {
  const { wallet } = window.quenrix
  try {
    const { txid, before } = await (Array.isArray(wish) ? wallet.payScripts(wish) : wallet.send(wish))
    return { txid, isFromBefore: before !== undefined }
  } catch (error) {
    const txid = txidOfBefore(error)
    if (!txid) throw error
    return { txid, isFromBefore: true }
  }
}
