// Reads how much the seller gets for an order, after all fees.
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex } from '#common/bytes.ts'
import { count, record, words } from '#common/shape.ts'
import { isEscrowed, type MarketOrder, marketApi } from './reading.ts'

export interface Proceeds {
  /** Satoshis for the seller. After a refund, this is what they would have got. */
  sats: number
  /**
   * "held" until the money has left the escrow, then "released" or "refunded". Always "released" if there is no escrow.
   */
  state: string
}

const Escrow = record({ state: words, sats: count, fee: count })

type Sold = Pick<MarketOrder, 'txid' | 'seller' | 'escrow' | 'status'>

export async function readProceeds({ txid, seller, ...order }: Sold): Promise<Proceeds | null> {
  if (isEscrowed(order)) {
    const { state, sats, fee } = await marketApi(`/escrow/${txid}`, Escrow)
    return { state, sats: sats - fee }
  }
  const raw = await rawTransaction(txid)
  const paid = raw ? readTxHex(raw).outputs.filter(({ script }) => addressOfP2pkh(fromHex(script)) === seller) : []
  const sats = paid.reduce((sum, output) => sum + output.sats, 0)
  return sats > 0 ? { state: 'released', sats } : null
}
