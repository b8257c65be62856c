// Payments whose payee must get a message, because they could not find the money without it. Each payment is noted here
// before it leaves. By this note, the app also recognises the payment if the payer asks for it again.
import { now } from '#common/clock.ts'
import { listIn, pick } from '#common/json.ts'
import { isSameTyped } from '#common/paying/moved-price.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import type { StoredList } from '#common/storage/stored-list.ts'

export interface Wish {
  /** Identity key. */
  payer: string
  /** Who gets the money, and which earlier payment it returns, if any. */
  payee: string
  satoshis: number
  /** Whether the amount was typed in BSV. If not, it may stand for dollars, and differ a little the next time. */
  isExact: boolean
}

/** What a note says, in the same words for payments to people and to paymails. */
export interface NotedPayment extends Wish {
  /** The id by which the payee knows the payment. They accept each id only once. */
  id: string
  /** Tells apart the transactions that were signed for one payment: the txid, or the message to the payee. */
  attempt: string
  /** Whether the payer has heard that the payment went out. If so, the same request makes a new payment. */
  isPayerTold: boolean
  payeeToldAt: number | undefined
}

const DAY_MS = 86_400_000
/**
 * On how many days a try may fail before the next failure is the last. A payment that the chain doesn't know by then
 * never went out, and a service that still refuses the message won't ever take it.
 */
const DAYS_TRIED = 7

/** Keeps the notes of one kind of payment in their list; `meaningOf` says what a note means. */
export function payeeNotes<Note extends object>(notes: StoredList<Note>, meaningOf: (note: Note) => NotedPayment) {
  /** Kept, because a note may have megabytes, and is looked at many times. */
  const meanings = new WeakMap<Note, NotedPayment>()
  const read = (note: Note): NotedPayment => {
    const meaning = meanings.get(note) ?? meaningOf(note)
    meanings.set(note, meaning)
    return meaning
  }

  /** Ids of payments that are being made: nobody else may finish them. */
  const underWay = new Set<string>()
  /**
   * Ids of payments that ended while the wallet was locked. This run of the app can still tell the payer how they
   * ended; the next run only has the note.
   */
  const answered = new Set<string>()

  const isSame = (one: Note, other: Note): boolean =>
    read(one).id === read(other).id && read(one).attempt === read(other).attempt

  const isOver = (note: Note): boolean => {
    const { payeeToldAt } = read(note)
    return payeeToldAt !== undefined && isPastWish(payeeToldAt)
  }

  const leftOf = (payer: string): Note[] =>
    notes.all().filter((note) => read(note).payer === payer && !isOver(note) && !underWay.has(read(note).id))

  const forget = (note: Note): void => notes.drop((one) => isSame(one, note))

  /** Keeps a note in place of an earlier one. */
  const keep = (note: Note, instead: Note = note): void => {
    notes.add(note)
    notes.drop((one) => one !== note && (isOver(one) || isSame(one, instead)))
  }

  /**
   * Forgets the other tries at a payment that has gone out. Otherwise, the next payment like it would repeat one of
   * these tries, with the same id, and the payee would hear of only one of the two payments.
   */
  const forgetAttempts = (paid: Note): void =>
    notes.drop((one) => read(one).id === read(paid).id && read(one).attempt !== read(paid).attempt)

  const notePaid = (note: Note): void => {
    keep(note)
    forgetAttempts(note)
  }

  return {
    forget,
    forgetAttempts,
    keep,
    notePaid,

    /**
     * Notes a payment that ended while the wallet was locked. Its payer does not know that yet, and may ask for it
     * again after a restart.
     */
    noteUnheard(note: Note): void {
      answered.add(read(note).id)
      notePaid(note)
    },

    /** Refuses before anything is paid if the device has no room for what the payee must be told. */
    requireRoomFor(note: Note): void {
      const isKept = notes.add(note)
      forget(note)
      if (!isKept) throw noRoomFor('your payment')
    },

    /** Payments whose payee still has to be told. */
    toTell: (payer: string): Note[] => leftOf(payer).filter((note) => read(note).payeeToldAt === undefined),

    /** An earlier payment for the same wish, if its payer never heard how it ended. */
    begun: (wish: Wish): Note | undefined =>
      leftOf(wish.payer).find((note) => {
        const one = read(note)
        return !one.isPayerTold && !answered.has(one.id) && one.payee === wish.payee && isSameTyped(one, wish)
      }),

    /**
     * Call this if the chain does not know a payment, or if its payee's service refused the message. Forgets the
     * payment if that has already happened on seven other days. Days without a try don't count: the app may have been
     * closed for weeks, or the phone's clock set forward.
     */
    noteTried(note: Note): void {
      // The days on which a try failed, counted from 1970.
      const triedOn = listIn(pick(note, 'triedOn'))
      const today = Math.floor(now() / DAY_MS)
      if (triedOn.includes(today)) return
      if (triedOn.length >= DAYS_TRIED) forget(note)
      else notes.revise((one) => (isSame(one, note) ? { ...one, triedOn: [...triedOn, today] } : one))
    },

    /** Makes the payment with this id. Until that ends, nobody else may finish it. */
    async whileMaking<Result>(id: string, make: () => Promise<Result>): Promise<Result> {
      underWay.add(id)
      try {
        return await make()
      } finally {
        underWay.delete(id)
      }
    },
  }
}
