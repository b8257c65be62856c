// Payments to people, as the browser keeps them until the payee has been told, and sometimes for a day after that.
import { now } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { type NotedPayment, payeeNotes } from '../payee-notes.ts'

export interface UndeliveredPayment {
  /** Identity keys. */
  sender: string
  recipient: string
  /** The txid of the earlier payment whose money this one returns. */
  returns?: string
  /** Set if the amount was typed in BSV. If not, it may stand for dollars. */
  isExact?: true
  /** The message to the payee, as JSON. */
  body: string
  /** When the payment went out. */
  at?: number
  /**
   * Set if nobody has said whether the payment went out. Until the chain knows this txid, the message to the payee
   * lacks the transaction.
   */
  unsure?: { txid: string; at: number }
  /** Set once the payer has heard that the payment went out. */
  told?: true
  /** When the payee was told. Only set while the payer may not know that yet. */
  deliveredAt?: number
}

/** Who pays whom, which earlier payment this one returns, if any, and how the amount was typed. */
export type People = Pick<UndeliveredPayment, 'sender' | 'recipient' | 'returns' | 'isExact'>

const isPayment = (entry: unknown): entry is UndeliveredPayment =>
  ['sender', 'recipient', 'body'].every((name) => typeof pick(entry, name) === 'string')

/** When a payment went out, as far as anybody knows. */
export const sentAt = ({ at, unsure }: UndeliveredPayment): number => at ?? unsure?.at ?? now()

const payeeOf = ({ recipient, returns = '' }: People): string => `${recipient} ${returns}`

function read(payment: UndeliveredPayment): NotedPayment {
  const { sender, body, unsure, told, deliveredAt } = payment
  const draft = parseJson(body)
  return {
    payer: sender,
    payee: payeeOf(payment),
    satoshis: Number(pick(draft, 'amount')),
    isExact: payment.isExact === true,
    id: String(pick(draft, 'customInstructions', 'derivationPrefix')),
    attempt: unsure?.txid ?? body,
    isPayerTold: told === true,
    payeeToldAt: deliveredAt,
  }
}

const notes = payeeNotes(storedList('quenrix.pay.undelivered.v1', isPayment, writeNote), read)

export const {
  forget: forgetUndelivered,
  keep: keepUndelivered,
  notePaid,
  noteUnheard,
  noteTried,
  requireRoomFor,
  toTell: undeliveredOf,
  whileMaking,
} = notes

/**
 * An earlier payment that counts as the same one, if its payer never heard how it ended. The amounts may differ a
 * little.
 */
export const begunPayment = (people: People, satoshis: number): UndeliveredPayment | undefined =>
  notes.begun({ payer: people.sender, payee: payeeOf(people), satoshis, isExact: people.isExact === true })
