// Escrow signatures that this wallet still owes. Once a step is written, its button is gone, so the signature is kept as a duty. It is
// sent again whenever the orders are read, until the money has moved.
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
  /** The order statuses that show that the step was written; empty once that is certain. */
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
 * Stores a duty in place of an earlier one for the same order. Returns whether the device had room for it; if not, the earlier duty stays.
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

/** Signs what is left to sign; returns one message for each order where that failed. */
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
/**
 * The escrows for which `collectOwn` has signed since the page was loaded. The value is false if that failed. Such an escrow is tried
 * again, but after those that were never tried.
 */
const given = new Map<string, boolean>()

/**
 * Signs in the background for escrow money that would come to this user: as the seller of a complete order, or on either side of a disputed
 * one. In a dispute, the arbiter decides but can't move the money alone, and the side that wins may have no step left that would sign.
 * Every device does this, since the device on which a step was taken may be gone.
 */
export function collectOwn(me: string, { buying, selling }: MarketOrders): void {
  const signs = (orders: readonly MarketOrder[], status: string, outcome: Outcome) =>
    orders.flatMap((order) =>
      // The signer is part of the key, since somebody may buy from another wallet of their own.
      order.status === status && isEscrowed(order) ? { order, outcome, key: `${me} ${order.txid}` } : [],
    )
  const due = [
    // Disputed orders come first: perhaps no step has signed for them yet, while a shop may have hundreds of complete ones.
    ...signs(buying, 'disputed', 'refund'),
    ...signs(selling, 'disputed', 'release'),
    ...signs(selling, 'complete', 'release'),
  ].filter(({ key }) => !given.get(key))
  const isFirstTry = ({ key }: { key: string }) => Number(!given.has(key))
  due.sort((one, other) => isFirstTry(other) - isFirstTry(one))
  for (const { order, outcome, key } of due.slice(0, LOOKED_AT)) {
    given.set(key, true)
    escrowSign(order.txid, outcome, me).catch(() => given.set(key, false))
  }
}
