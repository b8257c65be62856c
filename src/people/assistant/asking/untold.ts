// Payments that the reader was not told of yet. From before the money leaves they are kept here: it knows a payment by nothing
// else, and would ask for the same money again.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/stored-list.ts'

export interface UntoldPayment {
  /** The identity address of who paid. */
  payer: string
  persona: string
  txid: string
  /** The transaction, hex; "" when it is not known. */
  raw: string
  /** Milliseconds. */
  at: number
}

/** What the reader does not take for so long it never will. */
const TRIED_MS = 7 * 86_400_000

const isUntold = (entry: unknown): entry is UntoldPayment =>
  ['payer', 'persona', 'txid', 'raw'].every((name) => typeof pick(entry, name) === 'string') &&
  typeof pick(entry, 'at') === 'number'

const untold = storedList('quenrix.oramel.untold.v1', isUntold)

export const forgetUntold = (txid: string): void => untold.drop((entry) => entry.txid === txid)

/** Answers whether the device keeps it. */
export function keepUntold(payment: UntoldPayment): boolean {
  forgetUntold(payment.txid)
  return untold.add(payment)
}

/** The oldest first. */
export function untoldOf(payer: string): UntoldPayment[] {
  if (untold.all().some(({ at }) => now() - at > TRIED_MS)) untold.drop(({ at }) => now() - at > TRIED_MS)
  return untold
    .all()
    .filter((entry) => entry.payer === payer)
    .reverse()
}
