// Payments that the reader was not told of yet. From before the money leaves they are kept here: it knows a payment by nothing
// else, and would ask for the same money again.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'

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

/** What the reader refuses so long after never was a payment to it. */
const REFUSED_MS = 7 * 86_400_000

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

export const isOld = ({ at }: UntoldPayment): boolean => now() - at > REFUSED_MS

/** The oldest first. */
export const untoldOf = (payer: string): UntoldPayment[] =>
  untold
    .all()
    .filter((entry) => entry.payer === payer)
    .reverse()
