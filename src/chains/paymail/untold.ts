// Payments to paymails, as the browser keeps them until the payee's service has been told, and sometimes for a day
// after that. A service that is not told may never know of its payment.
import { pick } from '#common/json.ts'
import { outputsSum } from '#common/paying/noted-sum.ts'
import { readAs } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { type NotedPayment, payeeNotes } from '../payee-notes.ts'
import type { PaymailDestination } from './destination.ts'
import type { PaymailMetadata } from './hand-over.ts'

export interface UntoldPaymail {
  /** The payer's identity key. */
  payer: string
  /**
   * What was asked for: "1500 ann@example.com", or "1500 ann@example.com exact" if it was typed in BSV. If a web page
   * asked for the payment, only the page's site.
   */
  wish: string
  destination: PaymailDestination
  metadata: PaymailMetadata
  txid: string
  at: number
  /** Set once the payer has heard that the payment went out. Always set if a web page asked for the payment. */
  heard?: true
  /** When the service was told. Only set while the payer may not know that yet. */
  toldAt?: number
}

const isUntold = (entry: unknown): entry is UntoldPaymail =>
  ['payer', 'wish', 'txid'].every((name) => typeof pick(entry, name) === 'string') &&
  typeof pick(entry, 'destination', 'reference') === 'string'

function partsOf(wish: string): Pick<NotedPayment, 'payee' | 'satoshis' | 'isExact'> {
  const [satoshis, payee = '', typed] = wish.split(' ')
  return { payee, satoshis: Number(satoshis), isExact: typed === 'exact' }
}

/** Identifies a payment: a service accepts each of its references only once. */
export const idOf = ({ paymail, reference }: PaymailDestination): string => `${paymail} ${reference}`

const notes = payeeNotes(storedList('quenrix.paymail.untold.v1', isUntold, writeNote), (entry) => ({
  ...partsOf(entry.wish),
  // Count what would be paid, not what the wish says: a stranger's wallet file may have brought this note.
  satoshis: readAs(outputsSum, entry.destination.outputs) ?? Number.NaN,
  payer: entry.payer,
  id: idOf(entry.destination),
  attempt: entry.txid,
  isPayerTold: entry.heard === true,
  payeeToldAt: entry.toldAt,
}))

export const {
  forget: forgetUntold,
  forgetAttempts,
  keep: keepUntold,
  notePaid,
  noteUnheard,
  noteTried,
  requireRoomFor,
  toTell: leftUntold,
  whileMaking,
} = notes

/**
 * An earlier payment that counts as the same one, if its payer never heard how it ended. The amounts may differ a
 * little.
 */
export const begunPaymail = (payer: string, wish: string): UntoldPaymail | undefined =>
  notes.begun({ payer, ...partsOf(wish) })
