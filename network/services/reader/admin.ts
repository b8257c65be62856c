// The orders that only founders may give.
import { type Call, Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { dash } from './founders/dash.ts'
import {
  confirmIncome,
  confirmMove,
  type Order,
  proveMove,
  removeIncome,
  removeMove,
  startFresh,
  tellPaid,
  writeIncome,
  writeMove,
} from './founders/entries.ts'
import { hallsLook, ruleOn } from './founders/halls.ts'
import { collect, houseMoney, setBudget } from './founders/house-money.ts'
import type { Seat } from './founders/kept.ts'
import { splitOf } from './founders/split.ts'
import { isFounder, seatOf, signerOf } from './signed.ts'

type Answer = (world: World, order: Order, seat: number, identity: string) => object | Promise<object>

const timeZoneIn = ({ tz }: Readonly<Record<string, unknown>>) => (typeof tz === 'string' ? tz : undefined)

/**
 * Changes the books. Returns the money's new split, or the addresses that the payer should first prove to be theirs.
 * The holder of #0 writes as #1.
 */
const written =
  (write: (world: World, order: Order, by: Seat, identity: string) => unknown): Answer =>
  (world, order, seat, identity) => {
    const prove = write(world, order, seat === 2 ? 2 : 1, identity)
    return Array.isArray(prove) ? { prove } : { split: splitOf(world, timeZoneIn(order)) }
  }

/** The answer to each order, by its path; new orders are new rows. */
const ORDERS: Readonly<Record<string, Answer>> = {
  '/admin/dash': (world, order, seat) => dash(world, seat, timeZoneIn(order)),
  '/admin/founders/paid': written(tellPaid),
  '/admin/founders/income': written(writeIncome),
  '/admin/founders/income/confirm': written(confirmIncome),
  '/admin/founders/income/remove': written(removeIncome),
  '/admin/founders/move': written(writeMove),
  '/admin/founders/move/confirm': written(confirmMove),
  '/admin/founders/move/remove': written(removeMove),
  '/admin/founders/move/prove': written((world, order, _, identity) => proveMove(world, order, identity)),
  '/admin/founders/fresh': written(startFresh),
  '/admin/house/money': (world, _, seat) => houseMoney(world, seat),
  '/admin/house/collect': (world, _, seat) => collect(world, seat),
  '/admin/house/budget': (world, { sats }, seat) => setBudget(world, seat, sats),
  '/admin/halls/look': hallsLook,
  '/admin/halls/rule': (world, { ref, ruling }) => ruleOn(world, ref, ruling),
}

export const adminRoutes = (world: World): Routes => {
  const answer = async (call: Call) => {
    const path = new URL(call.request.url).pathname.replace(/^.*\/api(?=\/admin\/)/, '')
    const { address, record } = signerOf(await recordIn(call))
    const seat = seatOf(world, address)
    if (record.p !== 'morvik-admin' || record.path !== path || seat === null)
      throw new Refused(403, { error: 'Only the founders may do that.' })
    const order = ORDERS[path]
    if (!order) throw new Refused(404, { error: 'The house knows no such order.' })
    return order(world, record, seat, address)
  }
  return {
    'GET /api/mod/am-i/:address': ({ part }) => ({ featurer: isFounder(world, part('address')) }),
    'POST /api/admin/:order': answer,
    'POST /api/admin/:area/:order': answer,
    'POST /api/admin/:area/:order/:step': answer,
  }
}
