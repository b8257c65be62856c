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
/** The escrows that `collectOwn` has tried to sign since the page was loaded; false if that failed. */
const triedSignatures = new Map<string, boolean>()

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
  const due = [
    // Disputed orders come first, since a shop may have hundreds of completed ones. The sort below moves orders that
    // failed before to the end.
    ...signs(buying, 'disputed', 'refund'),
    ...signs(selling, 'disputed', 'release'),
    ...signs(selling, 'complete', 'release'),
  ].filter(({ key }) => !triedSignatures.get(key))
  const isFirstTry = ({ key }: { key: string }) => Number(!triedSignatures.has(key))
  due.sort((one, other) => isFirstTry(other) - isFirstTry(one))
  for (const { order, outcome, key } of due.slice(0, LOOKED_AT)) {
    triedSignatures.set(key, true)
    escrowSign(order.txid, outcome, me).catch(() => triedSignatures.set(key, false))
  }
}
