// Pieces that are paid for, until the network has made them.
import { isPaid, ordersOf, type Paid } from '#common/orders.ts'
import { type Read, record, text, words } from '#common/shape.ts'

/** `a`: who paid. */
const Wish = record({ id: words, a: words, seed: text })
export type PaidMint = Paid<Read<typeof Wish>>

export const mintOrders = ordersOf('mints', 'your order', Wish)

export const paidMints = (): PaidMint[] => mintOrders.open().filter(isPaid)
