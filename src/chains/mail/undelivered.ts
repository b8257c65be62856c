// Payments to people whose payee could not be told yet, as the browser keeps them.
import { now } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { type NotedPayment, payeeNotes } from '../payee-notes.ts'
import { draftIn } from './payment-token.ts'

export interface UndeliveredPayment {
  /** Identity keys. */
  sender: string
  recipient: string
  /** The txid of the payment that this one sends back. */
  returns?: string
  /** The message to the payee, as JSON. */
  body: string
  /** When it went out. */
  at?: number
  /** Set if nobody has said that it went out: the message lacks its transaction until the chain knows this one. */
  unsure?: { txid: string; at: number }
  /** Since when the chain has been asked for it in vain. */
  triedSince?: number
  /** The payer heard that it is paid. */
  told?: true
  /** When the payee was told, while the payer still knows nothing of it, or another phone may still think it open. */
  deliveredAt?: number
}

/** Who pays whom, and in answer to which payment. */
export type People = Pick<UndeliveredPayment, 'sender' | 'recipient' | 'returns'>

const isPayment = (entry: unknown): entry is UndeliveredPayment =>
  ['sender', 'recipient', 'body'].every((name) => typeof pick(entry, name) === 'string')

/** When a payment that was begun went out, as far as anybody knows. */
export const sentAt = ({ at, unsure, deliveredAt }: UndeliveredPayment): number =>
  at ?? unsure?.at ?? deliveredAt ?? now()

const payeeOf = ({ recipient, returns = '' }: People): string => `${recipient} ${returns}`

function read(payment: UndeliveredPayment): NotedPayment {
  const { sender, body, unsure, told, deliveredAt } = payment
  const draft = parseJson(body)
  return {
    payer: sender,
    payee: payeeOf(payment),
    satoshis: Number(pick(draft, 'amount')),
    id: String(pick(draft, 'customInstructions', 'derivationPrefix')),
    attempt: unsure?.txid ?? body,
    signedAt: sentAt(payment),
    isPayerTold: told === true,
    payeeToldAt: deliveredAt,
  }
}

const notes = payeeNotes(storedList('quenrix.pay.undelivered.v1', isPayment, writeNote), isPayment, read)

export const {
  forget: forgetUndelivered,
  isBegunElsewhere,
  keep: keepUndelivered,
  keepPaid,
  keepUnheard,
  noteTried,
  requireOpen,
  requireRoomFor,
  toTell: undeliveredOf,
  whileMaking,
} = notes

/** The same payment, if it was left in the middle and its payer never heard how it ended. */
export const begunPayment = (people: People, satoshis: number): UndeliveredPayment | undefined =>
  notes.begun({ payer: people.sender, payee: payeeOf(people), satoshis })

/**
 * Call this for a payment that was begun before, once its payer has heard how it ended. Otherwise the phone that began
 * it, or one that took it up again, would pay it again with the same key and message, and the payee would hear of one
 * only.
 */
export function noteHeard({ unsure: _, ...payment }: UndeliveredPayment): void {
  const { customInstructions, amount } = draftIn(payment)
  keepPaid({ ...payment, body: JSON.stringify({ customInstructions, amount }), told: true, deliveredAt: now() })
}
