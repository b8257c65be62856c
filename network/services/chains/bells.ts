/*
 * Serves the HTTP routes of a Bells explorer from the `bells` ledger that it shares with the
 * tests. Reads turn the ledger's bigint amounts into numbers, because JSON cannot hold a bigint. A
 * posted transaction goes to the ledger as plain text, and the ledger's refusal comes back as HTTP
 * 400 in the wording of a node's RPC error.
 */
import { ChainRefusal } from '../../chains/refusal.ts'
import { Refused, type Service } from '../../service.ts'

export const bells: Service = {
  names: ['bells'],
  hosts: (at) => ({ bells: at('bells') }),
  routes: ({ chains: { bells } }) => ({
    'GET /address/:address': ({ part }) => ({
      address: part('address'),
      chain_stats: { funded_txo_sum: Number(bells.balance(part('address'))), spent_txo_sum: 0 },
      mempool_stats: { funded_txo_sum: 0, spent_txo_sum: 0 },
    }),
    'GET /address/:address/utxo': ({ part }) =>
      bells.coins(part('address')).map(({ txid, vout, value }) => ({ txid, vout, value: Number(value) })),
    'GET /fee-estimates': () => ({ 2: 12.1, 3: 11, 6: 10 }),
    'GET /tx/:txid': ({ part }) => (bells.knows(part('txid')) ? { txid: part('txid') } : undefined),
    // The real service answers this even for transactions that it never saw.
    'GET /tx/:txid/status': ({ part }) => ({ confirmed: bells.knows(part('txid')) }),
    'POST /tx': async ({ request }) => {
      try {
        return new Response(bells.accept(await request.text()))
      } catch (error) {
        // Only a refusal by the ledger becomes a 400. Other errors pass through, so a broken
        // ledger does not look like a payment that the chain turned down.
        if (!(error instanceof ChainRefusal)) throw error
        const message = JSON.stringify({ code: -26, message: error.message })
        throw new Refused(400, `sendrawtransaction RPC error: ${message}`)
      }
    },
  }),
}
