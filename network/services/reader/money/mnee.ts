/*
 * Answers questions about MNEE from the desk's books and the ledger, and keeps no state of its
 * own. Balances and outputs cover what an address holds unspent. A transfer answers with a ticket
 * id even when it fails, so the caller has to ask for the ticket to learn whether it went through,
 * and with which txid or errors.
 */
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { toBase64 } from '#common/bytes.ts'
import { Refused, type Routes, recordIn, textsIn } from '../../../service.ts'
import type { World } from '../../../world.ts'

/** MNEE's service, which the reader passes through. */
export const mneeRoutes = ({ main, mnee }: World): Routes => ({
  'GET /api/mnee/config': () => mnee.config,
  'POST /api/mnee/balance': async (call) =>
    textsIn(await recordIn(call), 'addresses', 20).map((address) => ({
      address,
      amt: mnee.heldBy(address).reduce((sum, { units }) => sum + units, 0),
    })),
  'POST /api/mnee/utxos': async (call) => {
    const asked = await recordIn(call)
    const [address = ''] = textsIn(asked, 'addresses', 1)
    const size = Number(asked.size) || 10
    // Pages count from 1: page 3 with a size of 10 starts at output 20. A missing or zero page
    // means the first.
    const from = ((Number(asked.page) || 1) - 1) * size
    return mnee
      .heldBy(address)
      .slice(from, from + size)
      .map(({ txid, vout, units }) => ({
        txid,
        vout,
        data: { bsv21: { id: MNEE_TOKEN_ID, op: 'transfer', amt: units }, cosign: { address } },
      }))
  },
  'GET /api/mnee/tx/:txid': ({ part }) => {
    const tx = main.tx(part('txid'))
    if (!tx) throw new Refused(404, { error: 'No such transaction.' })
    return { rawtx: toBase64(tx.raw) }
  },
  'POST /api/mnee/transfer': async (call) => ({ ticketId: mnee.transfer(String((await recordIn(call)).rawtx)) }),
  'GET /api/mnee/ticket/:id': ({ part }) => {
    const ticket = mnee.tickets.get(part('id'))
    if (!ticket) throw new Refused(404, { error: 'No such ticket.' })
    return ticket
  },
})
