// Payments that are written down before they leave. Asked for again after a lost answer, the very same one goes out: so whoever
// pays hears whether it was made now, and may press once more for a second one.
import { txidOfBefore } from '#common/errors.ts'
import type { ScriptOutput, SendRequest } from '#common/types/payments.ts'

export interface KeptPaid {
  txid: string
  /** It had gone out before: nothing was paid now. */
  isFromBefore: boolean
}

/** What to tell then; `what` is such as "Your tip". */
export const alreadyPaid = (what: string): string =>
  `${what} had already been paid, so nothing was paid now. Do it again to pay a second time.`

/** Pays a request, or scripts, that look the same each time they are asked for. */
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
