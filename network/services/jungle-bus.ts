// The block stream's lookup of single transactions. It knows the main network alone.
import { toBase64 } from '#common/bytes.ts'
import type { Service } from '../service.ts'

export const jungleBus: Service = {
  names: ['junglebus'],
  hosts: (at) => ({ jungleBus: at('junglebus') }),
  routes: ({ main }) => ({
    'GET /v1/transaction/get/:txid': ({ part, faults }) => {
      const tx = main.tx(part('txid'))
      if (!tx) return undefined
      const sent = faults.mixUp ? main.block(0)?.txs[0] : tx
      return {
        id: tx.txid,
        transaction: toBase64(sent?.raw ?? tx.raw),
        block_hash: tx.block?.hash ?? '',
        block_height: tx.block?.height ?? 0,
        block_time: tx.block?.time ?? 0,
      }
    },
  }),
}
