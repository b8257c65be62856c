// Payments that the wallet writes down before they leave. If the answer was lost and the user asks again, the wallet sends the very same
// payment, so they pay only once. They can press once more to pay a second time.
import { txidOfBefore } from '#common/errors.ts'
import type { ScriptOutput, SendRequest } from '#common/types/payments.ts'

export interface KeptPaid {
  txid: string
  /** The payment had already gone out earlier, so nothing was paid now. */
  isFromBefore: boolean
}

/** What to tell the user if `isFromBefore` is set. `what` is what they paid, for example "Your tip". */
export const alreadyPaid = (what: string): string =>
  `${what} had already been paid, so nothing was paid now. Do it again to pay a second time.`

/** Pays a request or scripts. Pass exactly the same each time the user asks for the same payment, or they pay twice. */
export async function payKept(wish: (SendRequest & { noCover?: boolean }) | ScriptOutput[]): Promise<KeptPaid> {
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
