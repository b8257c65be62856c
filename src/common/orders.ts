// What an app pays for, from before the payment leaves until somebody heard how it ended. Who asks for the same again until then, after
// a lock, a new start or on their next phone, means the same order: paid as it was written down, it is paid once.
import { now, timeSince } from './clock.ts'
import { Failure, isCalledOff, isUnpaid, messageOf, txidOfBefore, unsureTxidOf } from './errors.ts'
import { pick } from './json.ts'
import { takeOlder } from './older-orders.ts'
import { SAME_WISH_MS } from './same-wish.ts'
import { MISFIT, type Shape } from './shape.ts'
import { writeNote } from './storage/storage.ts'
import { storedList } from './storage/stored-list.ts'
import type { OnSigned } from './types/payments.ts'

export interface Order<Said> {
  /** Who wants what: two with the same id are the same order. */
  id: string
  at: number
  /** What it takes to pay it again as it was, or to get what was paid for. */
  said: Said
  /** Its payment, once that is signed. */
  txid?: string
}

/** Each stays until it is over; `drop` ends it. */
export interface Orders<Said> {
  /** Those that are not over, the newest first. */
  open(): readonly Order<Said>[]
  /** The order that `id` names: the one of before, or a new one that says what `make` gives. */
  of(id: string, make: () => Promise<Said>): Promise<Order<Said>>
  /** Pays what is done with the payment itself: the order is over when it is paid, or surely never was. */
  pay<Paid>(order: Order<Said>, pay: () => Promise<Paid>): Promise<Paid>
  /** Pays for what comes later. Paid, or perhaps paid (the failure has its txid), the order stays: to ask for what it bought. */
  buy(order: Order<Said>, pay: (onSigned: OnSigned) => Promise<{ txid: string }>): Promise<Paid<Said>>
  drop(order: Order<Said>): void
}

export type Paid<Said> = Order<Said> & { txid: string }

export const isPaid = <Said>(order: Order<Said>): order is Paid<Said> => order.txid !== undefined

/**
 * `name` is the app's own. `what` is such as "your tip": nothing is paid where a device has no room to write it down. With null it is
 * paid all the same, as little can be lost.
 */
export function ordersOf<Said>(name: string, what: string | null, said: Shape<Said>): Orders<Said> {
  const isOrder = (row: unknown): row is Order<Said> =>
    typeof pick(row, 'id') === 'string' && Number(pick(row, 'at')) > 0 && said(pick(row, 'said')) !== MISFIT
  // Notes with such a name lie sealed at the network, too.
  const list = storedList(`quenrix.paid.${name}.v1`, isOrder, writeNote)
  const drop = ({ id, txid }: Order<Said>) =>
    list.drop((one) => (one.id === id && one.txid === txid) || isForgotten(one))

  const write = (order: Order<Said>) => {
    // Of what may be paid already the only note must not be gone for a moment.
    if (list.all().includes(order)) return
    drop(order)
    if (what === null) list.add(order)
    else list.mustAdd(order, what)
  }
  const open = () => {
    takeOlder(name, (orders) => {
      const known = new Set(list.all().map(({ txid, id }) => txid ?? id))
      return list.add(...orders.filter(isOrder).filter(({ txid, id }) => !known.has(txid ?? id)))
    })
    return list.all().filter((one) => !isForgotten(one))
  }
  return {
    open,
    drop,
    of: async (id, make) => open().find((one) => one.id === id) ?? { id, at: now(), said: await make() },
    pay: async (order, pay) => {
      write(order)
      try {
        const paid = await pay()
        drop(order)
        return paid
      } catch (error) {
        if (isCalledOff(error)) drop(order)
        throw error
      }
    },
    buy: async (order, pay) => {
      const earlier = open().filter(isPaid)
      let signed: Paid<Said> | undefined
      const sign = ({ txid }: { txid: string }) => {
        if (signed?.txid === txid) return signed
        // Signed anew with other coins, the first payment never left.
        if (signed) drop(signed)
        // The wallet hands an equal payment of before over again: it stays what it was noted for.
        signed = earlier.find((one) => one.txid === txid) ?? { ...order, txid }
        write(signed)
        return signed
      }
      try {
        return sign(await pay(sign))
      } catch (error) {
        // The wallet signs nothing anew while it knows an equal payment: that one has paid for it, or may have.
        const before = signed ? null : unsureTxidOf(error)
        if (before) {
          const paid = sign({ txid: before })
          if (txidOfBefore(error)) return paid
        }
        // A lock says nothing of an earlier try.
        if (signed && (earlier.includes(signed) ? isCalledOff(error) : isUnpaid(error))) drop(signed)
        if (!signed || isUnpaid(error)) throw error
        throw new Failure('outcome-unknown', messageOf(error), { cause: error, txid: signed.txid })
      }
    },
  }
}

/** The wallet knows a payment again for so long. What was bought is asked for until it is here. */
const isForgotten = <Said>(order: Order<Said>): boolean => !isPaid(order) && timeSince(order.at) >= SAME_WISH_MS
