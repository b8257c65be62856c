// Payments whose payee could not be told yet: without the message they could not find the money.
import { now } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { noRoomFor, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { endedElsewhere, isInVain } from '../begun-before.ts'
import { type Draft, draftIn, nonceOf } from './payment-token.ts'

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
  /** Since when the chain is asked for it in vain. */
  triedSince?: number
  /** The payer heard that it is paid: asked for again, it is a payment of its own. */
  told?: true
  /** When the payee was told after all, while the payer still knows nothing of it. */
  deliveredAt?: number
}

/** Who pays whom, and in answer to which payment. */
export type People = Pick<UndeliveredPayment, 'sender' | 'recipient' | 'returns'>

const isPayment = (entry: unknown): entry is UndeliveredPayment =>
  ['sender', 'recipient', 'body'].every((name) => typeof pick(entry, name) === 'string')

const undelivered = storedList('quenrix.pay.undelivered.v1', isPayment, writeNote)

/** Payments that are being made, by their nonce: nobody else is to finish them. */
const underWay = new Set<unknown>()

/** Keeps a payment for the one who makes it. The returned function gives it up. */
export function takeUp(draft: Draft): () => void {
  underWay.add(nonceOf(draft))
  return () => void underWay.delete(nonceOf(draft))
}

const leftOf = (sender: string): UndeliveredPayment[] =>
  undelivered.all().filter((entry) => entry.sender === sender && !isOver(entry) && !underWay.has(nonceIn(entry)))

const isOver = ({ deliveredAt }: UndeliveredPayment): boolean => deliveredAt !== undefined && isPastWish(deliveredAt)

/** Those whose payee is still to be told. */
export const undeliveredOf = (sender: string): UndeliveredPayment[] =>
  leftOf(sender).filter(({ deliveredAt }) => deliveredAt === undefined)

/** The same payment, when it was left in the middle and its payer never heard what came of it. */
export function begunPayment(people: People, amount: number): UndeliveredPayment | undefined {
  const begun = leftOf(people.sender).find((kept) => isSamePayment(kept, people, amount))
  return (begun && endOf(begun)) ?? begun
}

/** Whether one phone of the user has ended what another one began, and may keep as open for days. */
const isEndOf = (kept: UndeliveredPayment, begun: UndeliveredPayment): boolean =>
  kept.told === true && kept.deliveredAt !== undefined && !isOver(kept) && nonceIn(kept) === nonceIn(begun)

const isSamePayment = (kept: UndeliveredPayment, { sender, recipient, returns }: People, amount: number): boolean =>
  !kept.told &&
  kept.sender === sender &&
  kept.recipient === recipient &&
  kept.returns === returns &&
  isSameMoney(draftIn(kept).amount, amount)

const endOf = (begun: UndeliveredPayment): UndeliveredPayment | undefined =>
  undelivered.all().find((kept) => isEndOf(kept, begun))

/** Whether another phone of the user, which keeps `left`, began or ended what this one is paying with a transaction. */
export function isBegunElsewhere(txid: string, left: readonly unknown[]): boolean {
  const own = undelivered.all().find(({ unsure }) => unsure?.txid === txid)
  if (!own) return false
  const { amount } = draftIn(own)
  // Taken up from there, it has the same nonce: the payee hears of one only.
  const isOpen = (kept: UndeliveredPayment) =>
    isSamePayment(kept, own, amount) && nonceIn(kept) !== nonceIn(own) && !isPastWish(sentAt(kept)) && !endOf(kept)
  return left.filter(isPayment).some((kept) => isEndOf(kept, own) || isOpen(kept))
}

/** When a payment that was begun went out, as far as anybody knows. */
export const sentAt = ({ at, unsure, deliveredAt }: UndeliveredPayment): number =>
  at ?? unsure?.at ?? deliveredAt ?? now()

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

/**
 * For one that was begun before, once its payer has heard how it ended. The phone that began it, or one that took it up again, would pay
 * it anew with the same key and message, and the payee would hear of one only.
 */
export function noteHeard({ unsure: _, ...payment }: UndeliveredPayment): void {
  const { customInstructions, amount } = draftIn(payment)
  keepUndelivered({ ...payment, body: JSON.stringify({ customInstructions, amount }), told: true, deliveredAt: now() })
}

/** To be called before a payment leaves: the word of its end may have come from another phone meanwhile. */
export function requireOpen(payment: UndeliveredPayment): void {
  if (!endOf(payment)) return
  undelivered.drop((entry) => nonceIn(entry) === nonceIn(payment))
  throw endedElsewhere()
}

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

/** For a payment that the chain does not know. */
export function noteMissing(payment: UndeliveredPayment): void {
  const { triedSince = now() } = payment
  if (isInVain(triedSince)) forgetDelivered(payment)
  else if (!payment.triedSince) undelivered.replace((entry) => isSame(entry, payment), { ...payment, triedSince })
}
