// What the founders may ask.
import { Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { isFounder, signerOf } from './signed.ts'

/** The answer to each order, by its path; new orders are new rows. */
const ORDERS: Record<string, (world: World, order: Record<string, unknown>) => object> = {
  '/admin/house/money': ({ reader: { lowTill } }) => ({ low: lowTill !== null, ...(lowTill && { lowWhy: lowTill }) }),
}

export const adminRoutes = (world: World): Routes => ({
  'GET /api/mod/am-i/:address': ({ part }) => ({ featurer: isFounder(world, part('address')) }),
  'POST /api/admin/:area/:order': async (call) => {
    const path = `/admin/${call.part('area')}/${call.part('order')}`
    const { address, record } = signerOf(await recordIn(call))
    if (record.p !== 'morvik-admin' || record.path !== path || !isFounder(world, address))
      throw new Refused(403, { error: 'Only the founders may do that.' })
    const order = ORDERS[path]
    if (!order) throw new Refused(404, { error: 'The house knows no such order.' })
    return order(world, record)
  },
})
