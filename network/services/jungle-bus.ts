// The part of JungleBus that looks up transactions, by id or by address. It only knows the main network.
import { fromHex, toBase64 } from '#common/bytes.ts'
import { hashOfAddress } from '../ledger/address.ts'
import type { Service } from '../service.ts'
import { historyOf } from './explorer/sight.ts'
import { proofOf } from './explorer/transactions.ts'

export const jungleBus: Service = {
  names: ['junglebus'],
  hosts: (at) => ({ jungleBus: at('junglebus') }),
  routes: ({ main }) => ({
    'GET /v1/address/get/:address': ({ part }) => {
      const hash = hashOfAddress(part('address'), 'main')
      if (!hash) return undefined
      // With an endless `until`, nothing is held back, so this list does not lag as the explorer's
      // may. Transactions that still wait come first, with height 0.
      return historyOf(hash, { ledger: main, until: Number.POSITIVE_INFINITY }).map((tx) => ({
        transaction_id: tx.txid,
        block_height: tx.block?.height ?? 0,
      }))
    },
    'GET /v1/transaction/get/:txid': ({ part, faults }) => {
      const tx = main.tx(part('txid'))
      if (!tx) return undefined
      // Under this fault the bytes are those of the first transaction in block 0, while the id and
      // the block fields still belong to the one asked for. A client can notice by hashing the
      // bytes.
      const sent = faults.mixUp ? main.block(0)?.txs[0] : tx
      return {
        id: tx.txid,
        transaction: toBase64(sent?.raw ?? tx.raw),
        block_hash: tx.block?.hash ?? '',
        block_height: tx.block?.height ?? 0,
        block_time: tx.block?.time ?? 0,
      }
    },
    'GET /v1/transaction/proof/:txid/bin': ({ part, faults }) => {
      // The same fault swaps the proof here. A transaction in no block has no proof, and the route
      // then returns undefined.
      const proof = proofOf(faults.mixUp ? main.block(0)?.txs[0] : main.tx(part('txid')))
      return proof && new Response(fromHex(proof))
    },
  }),
}
