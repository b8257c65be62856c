// Sides of escrows that this wallet has to sign. A step is written once and its button is gone: so the signature is kept as a
// duty, and given again whenever the orders are read, until the money has moved.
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
  /** Statuses by which the order tells that the step was written; empty once that is known. */
  shownBy: readonly string[]
}

const isDuty = (value: unknown): value is Duty =>
  ['me', 'order', 'outcome'].every((name) => typeof pick(value, name) === 'string') &&
  Array.isArray(pick(value, 'shownBy'))

const duties = storedList(UNSIGNED_KEY, isDuty)

const isSame = (one: Pick<Duty, 'me' | 'order'>, other: Pick<Duty, 'me' | 'order'>): boolean =>
  one.me === other.me && one.order === other.order

export const dropDuty = (order: Pick<Duty, 'me' | 'order'>): void => duties.drop((duty) => isSame(duty, order))

/** What somebody says last about an order holds. Answers whether the device keeps it; else what was said before stays. */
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

/** Signs what is left to sign; gives why it could not be, for each order. */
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
/** Signatures given while the page lives, or tried in vain (false): those are tried again after all others. */
const given = new Map<string, boolean>()

/**
 * What has arrived pays its seller. What is disputed goes where the arbiter says, who cannot move it alone: whoever would get it signs
 * for that, also when the other side raised the problem and no step of theirs is left. The device on which a step was taken may be gone
 * before it could sign, so any device does. Nobody waits for it.
 */
export function collectOwn(me: string, { buying, selling }: MarketOrders): void {
  const signs = (orders: readonly MarketOrder[], status: string, outcome: Outcome) =>
    orders.flatMap((order) =>
      // By who signs, too: somebody may buy from another wallet of their own.
      order.status === status && isEscrowed(order) ? { order, outcome, key: `${me} ${order.txid}` } : [],
    )
  const due = [
    // First, since no step of their own may have signed for them: a shop has hundreds that are complete.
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
