// Keeps a note of every order, which is something that an app pays for. The note is written before the payment leaves,
// and deleted when the order is over. If the user asks for the same thing in between, even after a restart, the app
// finds the note and makes the same payment, not a second one.
import { now } from '../clock.ts'
import { Failure, isCalledOff, isUnpaid, messageOf, txidOfBefore, unsureTxidOf } from '../errors.ts'
import { pick } from '../json.ts'
import { MISFIT, type Shape } from '../shape.ts'
import { writeNote } from '../storage/storage.ts'
import { storedList } from '../storage/stored-list.ts'
import type { OnSigned } from '../types/payments.ts'
import { isPastWish, mayBeOnItsWay } from './same-wish.ts'

interface Order<Said> {
  /** Who wants what. While an order is open, `of` returns it for each request with the same id. */
  id: string
  at: number
  /** What the app has to know to make the same payment again, or to fetch what was paid for. */
  said: Said
  /** The txid of the order's payment, once that has been signed. */
  txid?: string
  /** When the payment was signed, or last sent again. Not every note has this time. */
  signed?: number
}

/**
 * The orders of one app that are not over yet. `open` and `paid` return all of them, or only those with the given id.
 */
export interface Orders<Said> {
  /** The one that was noted last comes first. */
  open(id?: string): readonly Order<Said>[]
  /** The open orders whose payment is signed, so that it has gone out or still may. */
  paid(id?: string): readonly Paid<Said>[]
  /** Returns the open order with this id. If there is none, returns a new one that contains what `make` returns. */
  of(id: string, make: () => Promise<Said>): Promise<Order<Said>>
  /**
   * Pays for something that is done once it is paid, such as a tip. Deletes the order if `pay` succeeds, or if the
   * payment certainly did not go out.
   */
  pay<Answer>(order: Order<Said>, pay: () => Promise<Answer>): Promise<Answer>
  /**
   * Pays for something that is delivered afterwards. If the payment went out or may have, the order stays open, so that
   * the app can ask for the delivery. If an order was cut short, pass that same order again: while its payment may be
   * on its way, no other payment leaves, even if the price or the payee has changed.
   */
  buy(order: Order<Said>, pay: (onSigned: OnSigned) => Promise<{ txid: string }>): Promise<Paid<Said>>
  drop(order: Order<Said>): void
}

export type Paid<Said> = Order<Said> & { txid: string }

/** When an order's payment was last tried. That may be long after `at`, because the user was asked something first. */
export const signedAt = ({ at, signed = at }: Pick<Paid<unknown>, 'at' | 'signed'>): number => signed

const isPaid = <Said>(order: Order<Said>): order is Paid<Said> => order.txid !== undefined

/**
 * Returns the orders that are stored under `name`, such as "tips". `what` says what is paid for, such as "your tip". If
 * the device has no room to note an order, nothing is paid, and the error message contains `what`.
 */
export function ordersOf<Said>(name: string, what: string, said: Shape<Said>): Orders<Said> {
  const isOrder = (row: unknown): row is Order<Said> =>
    typeof pick(row, 'id') === 'string' && Number(pick(row, 'at')) > 0 && said(pick(row, 'said')) !== MISFIT
  const list = storedList(`quenrix.paid.${name}.v1`, isOrder, writeNote)

  const isOver =
    ({ id, txid }: Order<Said>) =>
    (one: Order<Said>) =>
      (one.id === id && one.txid === txid) || isForgotten(one)
  const drop = (order: Order<Said>) => list.drop(isOver(order))
  const write = (order: Order<Said>) => {
    if (!list.all().includes(order)) list.mustAdd(order, what, isOver(order))
  }
  const open = (id?: string) => list.all().filter((one) => !isForgotten(one) && (id === undefined || one.id === id))
  const paid = (id?: string) => open(id).filter(isPaid)

  return {
    open,
    paid,
    drop,
    of: async (id, make) => open(id)[0] ?? { id, at: now(), said: await make() },
    pay: async (order, pay) => {
      const isFirst = open(order.id).length === 0
      write(order)
      try {
        const answer = await pay()
        drop(order)
        return answer
      } catch (error) {
        if (wasNeverPaid(error, isFirst)) drop(order)
        throw error
      }
    },
    buy: async (order, pay) => {
      const earlier = paid()
      let signed: Paid<Said> | undefined
      const noteSigned = ({ txid }: { txid: string }, time?: number) => {
        if (signed?.txid === txid) return signed
        // The payment was signed again with other coins, so its first version never left.
        if (signed) drop(signed)
        // The wallet may have sent an earlier, equal payment again. That payment belongs to the order for which it was
        // made.
        const known = earlier.find((one) => one.txid === txid)
        if (time && !signed && !known && isPaid(order) && mayBeOnItsWay(signedAt(order))) throw stillOnItsWay()
        signed = known ?? { ...order, txid, ...(time && { signed: time }) }
        write(signed)
        if (known?.signed && time) {
          // The payment may leave only now, and the services need time to know it.
          signed = { ...known, signed: time }
          list.replace((one) => one.txid === txid, signed)
        }
        return signed
      }
      try {
        return noteSigned(await pay((payment) => void noteSigned(payment, now())))
      } catch (error) {
        // If nothing was signed now but the error names a txid, the wallet knows an equal earlier payment. That one has
        // paid for this order, or may have.
        const before = signed ? null : unsureTxidOf(error)
        if (before) {
          const bought = noteSigned({ txid: before })
          if (txidOfBefore(error)) return bought
        }
        const isFirst = !earlier.some(({ txid }) => txid === signed?.txid)
        if (signed && wasNeverPaid(error, isFirst)) drop(signed)
        if (!signed || isUnpaid(error)) throw error
        throw new Failure('outcome-unknown', messageOf(error), { cause: error, txid: signed.txid })
      }
    },
  }
}

const stillOnItsWay = (): Failure =>
  new Failure('busy', 'Your earlier payment may still be on its way. Nothing was paid now: try again in a few minutes.')

/** Whether an order's payment certainly did not go out. After an earlier try, a lock does not prove that. */
const wasNeverPaid = (error: unknown, isFirst: boolean): boolean => (isFirst ? isUnpaid(error) : isCalledOff(error))

/**
 * Whether an unpaid order is so old that asking for the same thing means a new order. A paid order never gets too old.
 */
const isForgotten = <Said>(order: Order<Said>): boolean => !isPaid(order) && isPastWish(order.at)
