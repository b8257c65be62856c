// Notes what an app pays for, from before the payment leaves until the order is over. Whoever asks for the same again
// in that time means the same order, even after a lock, a restart or on their next phone. It is paid exactly as it was
// written down, and so only once.
import { now } from '../clock.ts'
import { Failure, isCalledOff, isUnpaid, messageOf, txidOfBefore, unsureTxidOf } from '../errors.ts'
import { pick } from '../json.ts'
import { MISFIT, type Shape } from '../shape.ts'
import { writeNote } from '../storage/storage.ts'
import { storedList } from '../storage/stored-list.ts'
import type { OnSigned } from '../types/payments.ts'
import { takeOlder } from './older-orders.ts'
import { isPastWish } from './same-wish.ts'

export interface Order<Said> {
  /** Who wants what: two orders with the same id are the same order. */
  id: string
  at: number
  /** What it takes to make the same payment again, or to get what was paid for. */
  said: Said
  /** The txid of the order's payment, once that has been signed. */
  txid?: string
}

/** Each order stays until it is over; `drop` ends it. `id` limits a list to the orders with that id. */
export interface Orders<Said> {
  /** Newest first. */
  open(id?: string): readonly Order<Said>[]
  /** The open orders that are paid, or may be. */
  paid(id?: string): readonly Paid<Said>[]
  /** The open order with this id, or a new one with what `make` returns. */
  of(id: string, make: () => Promise<Said>): Promise<Order<Said>>
  /** Pays for something that needs nothing but the payment. The order is over once it is paid, or certainly was not. */
  pay<Answer>(order: Order<Said>, pay: () => Promise<Answer>): Promise<Answer>
  /**
   * Pays for something that comes later. If the payment went out or may have (then the failure has its txid), the order
   * stays, so that the app can ask for what was bought.
   */
  buy(order: Order<Said>, pay: (onSigned: OnSigned) => Promise<{ txid: string }>): Promise<Paid<Said>>
  drop(order: Order<Said>): void
}

export type Paid<Said> = Order<Said> & { txid: string }

const isPaid = <Said>(order: Order<Said>): order is Paid<Said> => order.txid !== undefined

/**
 * `name` is the app's own. `what` says what is paid for ("your tip"). It goes into the message if the device has no
 * room to write an order down, and so nothing is paid.
 */
export function ordersOf<Said>(name: string, what: string, said: Shape<Said>): Orders<Said> {
  const isOrder = (row: unknown): row is Order<Said> =>
    typeof pick(row, 'id') === 'string' && Number(pick(row, 'at')) > 0 && said(pick(row, 'said')) !== MISFIT
  // Notes with a name like this are also kept at the network, sealed.
  const list = storedList(`quenrix.paid.${name}.v1`, isOrder, writeNote)

  const isOver =
    ({ id, txid }: Order<Said>) =>
    (one: Order<Said>) =>
      (one.id === id && one.txid === txid) || isForgotten(one)
  const drop = (order: Order<Said>) => list.drop(isOver(order))
  const write = (order: Order<Said>) => {
    if (!list.all().includes(order)) list.mustAdd(order, what, isOver(order))
  }
  const open = (id?: string) => {
    takeOlder(name, (orders) => {
      const known = new Set(list.all().map((one) => one.txid ?? one.id))
      return list.add(...orders.filter(isOrder).filter((one) => !known.has(one.txid ?? one.id)))
    })
    return list.all().filter((one) => !isForgotten(one) && (id === undefined || one.id === id))
  }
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
      const noteSigned = ({ txid }: { txid: string }) => {
        if (signed?.txid === txid) return signed
        // The payment was signed again with other coins, so its first version never left.
        if (signed) drop(signed)
        // The wallet sent an equal earlier payment again. That one still belongs to the order it was noted for.
        signed = earlier.find((one) => one.txid === txid) ?? { ...order, txid }
        write(signed)
        return signed
      }
      try {
        return noteSigned(await pay(noteSigned))
      } catch (error) {
        // The wallet signs nothing new while it knows an equal payment: that one has paid for this order, or may have.
        const before = signed ? null : unsureTxidOf(error)
        if (before) {
          const bought = noteSigned({ txid: before })
          if (txidOfBefore(error)) return bought
        }
        if (signed && wasNeverPaid(error, !earlier.includes(signed))) drop(signed)
        if (!signed || isUnpaid(error)) throw error
        throw new Failure('outcome-unknown', messageOf(error), { cause: error, txid: signed.txid })
      }
    },
  }
}

/** Whether an order's payment certainly did not go out. After an earlier try, a lock does not prove that. */
const wasNeverPaid = (error: unknown, isFirst: boolean): boolean => (isFirst ? isUnpaid(error) : isCalledOff(error))

/**
 * Whether an order is too old to count: the wallet no longer recognises its payment. But a paid order stays until its
 * goods are here.
 */
const isForgotten = <Said>(order: Order<Said>): boolean => !isPaid(order) && isPastWish(order.at)
