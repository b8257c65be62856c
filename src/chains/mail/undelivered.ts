// Payments whose payee could not be told yet: without the message they could not find the money.
import { now } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { SAME_WISH_MS } from '#common/same-wish.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'

export interface UndeliveredPayment {
  /** Identity keys. */
  sender: string
  recipient: string
  /** The txid of the payment that this one sends back. */
  returns?: string
  /** The message, word for word: the box tells by it that it came before. */
  body: string
  /** When it went out. */
  at?: number
  /** Nobody said that it went out: the message lacks its transaction until the chain knows this one. */
  unsure?: { txid: string; at: number }
  /** The payer heard that it is paid: asked for again, it is a payment of its own. */
  told?: true
  /** When the payee was told after all, while the payer still knows nothing of it. */
  deliveredAt?: number
}

/** A payment that the chain does not know by then never went out. */
const UNSURE_MS = 7 * 86_400_000

const isPayment = (entry: unknown): entry is UndeliveredPayment =>
  ['sender', 'recipient', 'body'].every((name) => typeof pick(entry, name) === 'string')

const undelivered = storedList('quenrix.pay.undelivered.v1', isPayment)

/** Those that are open, and those of the last minutes that their payer may ask for again. */
export const undeliveredOf = (sender: string): UndeliveredPayment[] =>
  undelivered.all().filter((entry) => entry.sender === sender && !isOver(entry))

const isOver = ({ deliveredAt }: UndeliveredPayment): boolean =>
  deliveredAt !== undefined && now() - deliveredAt > SAME_WISH_MS

/**
 * `instead` of what was kept of it before. Once it is paid, no earlier try is left: the next payment made of that would have its key
 * and its message, and the payee would hear of one only.
 */
export function keepUndelivered(payment: UndeliveredPayment, instead?: UndeliveredPayment): void {
  const isTry = (entry: UndeliveredPayment) => !payment.unsure && nonceIn(entry) === nonceIn(payment)
  undelivered.drop(isOver)
  undelivered.add(payment)
  undelivered.drop((entry) => entry !== payment && ((instead && isSame(entry, instead)) || isTry(entry)))
}

const nonceIn = ({ body }: UndeliveredPayment): unknown =>
  pick(parseJson(body), 'customInstructions', 'derivationPrefix')

/** Refuses before anything is paid when the device could not keep the payment: without its message nobody finds the money. */
export function requireRoomFor(payment: UndeliveredPayment): void {
  const isKept = undelivered.add(payment)
  forgetDelivered(payment)
  if (!isKept) throw noRoomFor('your payment')
}

export const forgetDelivered = (payment: UndeliveredPayment): void =>
  undelivered.drop((entry) => isSame(entry, payment))

const isSame = (one: UndeliveredPayment, other: UndeliveredPayment): boolean =>
  one.body === other.body && one.recipient === other.recipient && one.unsure?.txid === other.unsure?.txid

export const neverWentOut = ({ unsure }: UndeliveredPayment): boolean =>
  unsure !== undefined && now() - unsure.at > UNSURE_MS
