// Remembers signatures that this wallet still has to give for an escrow. They are tried again whenever the orders are
// read, until the money has moved.
import { messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { UNSIGNED_KEY } from '../kept.ts'
import { isEscrowed, type MarketOrder, type MarketOrders } from '../reading.ts'
import { escrowSign, type Outcome, type Signed } from './sign.ts'

interface Duty {
  me: string
  order: string
  outcome: Outcome
  /** Only sign when the order has one of these statuses. Empty if the signature is due in any case. */
  shownBy: readonly string[]
}

const isDuty = (value: unknown): value is Duty =>
  ['me', 'order', 'outcome'].every((name) => typeof pick(value, name) === 'string') &&
  Array.isArray(pick(value, 'shownBy'))

const duties = storedList(UNSIGNED_KEY, isDuty)

const isSame = (one: Pick<Duty, 'me' | 'order'>, other: Pick<Duty, 'me' | 'order'>): boolean =>
  one.me === other.me && one.order === other.order

export const dropDuty = (order: Pick<Duty, 'me' | 'order'>): void => duties.drop((duty) => isSame(duty, order))

/**
 * Notes that an order's escrow still needs this wallet's signature. Replaces an earlier note for the same order.
 * Returns false if the device is full; the earlier note then stays.
 */
export function keepDuty(duty: Duty): boolean {
  const isKept = duties.add(duty)
  duties.drop((one) => isSame(one, duty) && (one === duty) !== isKept)
  return isKept
}

export async function signDuty(duty: Duty): Promise<Signed> {
  const signed = await escrowSign(duty.order, duty.outcome)
  if (signed.moved) dropDuty(duty)
  return signed
}

const isWritten = ({ shownBy }: Duty, order: MarketOrder): boolean =>
  shownBy.length === 0 || shownBy.includes(order.status)

/** Gives all signatures that are due. Returns an error text for each order where that failed. */
export async function signDuties(me: string, { buying, selling }: MarketOrders): Promise<string[]> {
  const orders = new Map([...buying, ...selling].map((order) => [order.txid, order]))
  const troubles: string[] = []
  for (const duty of duties.all().filter((one) => one.me === me)) {
    const order = orders.get(duty.order)
    if (!order || !isWritten(duty, order)) continue
    await signDuty(duty).catch((error) => troubles.push(`${order.title || 'An order'}: escrow: ${messageOf(error)}`))
  }
  return troubles
}

const LOOKED_AT = 20
/** The escrows that `collectOwn` has signed since the page was loaded, or is signing. */
const signed = new Set<string>()
/** The escrows that `collectOwn` could not sign, each with the number of its last try. */
const failed = new Map<string, number>()
let tries = 0

/**
 * Signs in the background for up to 20 escrows whose money may go to this user: for completed sales, and for disputed
 * orders. In a dispute, the arbiter decides, but also needs the signature of the side that wins. Every device signs,
 * since the one on which the user took a step may be gone.
 */
export function collectOwn(me: string, { buying, selling }: MarketOrders): void {
  const signs = (orders: readonly MarketOrder[], status: string, outcome: Outcome) =>
    orders.flatMap((order) =>
      // The key contains the signer: users may buy from another wallet of their own.
      order.status === status && isEscrowed(order) ? { order, outcome, key: `${me} ${order.txid}` } : [],
    )
  const inTurn = (due: ReturnType<typeof signs>) =>
    due
      .filter(({ key }) => !signed.has(key))
      .sort((one, other) => (failed.get(one.key) ?? 0) - (failed.get(other.key) ?? 0))
      .map((one, place) => ({ ...one, place }))
  // Disputed orders and completed sales take turns: a shop may have hundreds of sales, and a dispute that failed once
  // must not wait for all of them.
  const due = [
    ...inTurn([...signs(buying, 'disputed', 'refund'), ...signs(selling, 'disputed', 'release')]),
    ...inTurn(signs(selling, 'complete', 'release')),
  ].sort((one, other) => one.place - other.place)
  for (const { order, outcome, key } of due.slice(0, LOOKED_AT)) {
    signed.add(key)
    escrowSign(order.txid, outcome, me).catch(() => {
      signed.delete(key)
      failed.set(key, ++tries)
    })
  }
}
