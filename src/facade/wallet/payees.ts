// Who was at the other end of a payment, or what it bought. The chain knows only addresses, and those of people are new
// for every payment.
import type { Payee } from '#common/types/wallet-file.ts'
import { saveSoon } from '../saving.ts'
import { session } from '../session.ts'

const KEPT = 1_000

/** Notes whom a payment was with, or what it bought. That is private, so it is kept in the sealed wallet file. */
export function keepPayee(payee: Payee): void {
  const { engine } = session
  // If the wallet was locked in the meantime, there is nowhere to keep this.
  if (!engine) return
  const others = (engine.contents.payees ?? []).filter(({ txid }) => txid !== payee.txid)
  engine.contents.payees = [payee, ...others].slice(0, KEPT)
  saveSoon('a payment by name')
}

/**
 * What was noted about a payment; null if nothing was, as for one to a plain address, or one made on another device.
 */
export const payeeOf = (txid: string): Payee | null =>
  session.engine?.contents.payees?.find((payee) => payee.txid === txid) ?? null
