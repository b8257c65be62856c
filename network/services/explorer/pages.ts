import { now } from '#common/clock.ts'
import { hashOfAddress } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Routes } from '../../service.ts'
import { balanceOf, historyOf } from './sight.ts'
import { details } from './transactions.ts'

const page = (shown: object) => new Response(JSON.stringify(shown, null, 2))

/** The pages that a person opens, as plain text. */
export const pageRoutes = (ledger: Ledger): Routes => ({
  'GET /tx/:txid': ({ part }) => {
    const tx = ledger.tx(part('txid'))
    return tx ? page(details(tx, ledger)) : undefined
  },
  'GET /address/:address': ({ part }) => {
    const hash = hashOfAddress(part('address'), ledger.chain)
    if (!hash) return undefined
    const sight = { ledger, until: now() }
    return page({ balance: balanceOf(hash, sight), history: historyOf(hash, sight).map((tx) => tx.txid) })
  },
})
