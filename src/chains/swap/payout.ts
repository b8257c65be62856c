import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'

/** The satoshis that a transaction pays an address; null while nobody can say. */
export async function paidTo(txid: string, address: string): Promise<number | null> {
  try {
    const hex = await rawTransaction(txid)
    if (hex === null) return null
    const lock = toHex(p2pkhScript(address))
    const paid = readTxHex(hex).outputs.filter(({ script }) => script === lock)
    return paid.reduce((sum, output) => sum + output.sats, 0)
  } catch {
    return null
  }
}

/** Whether the transaction is known and pays the address at least so many satoshis; false when nobody can say. */
export async function payoutArrived(txid: string, address: string, sats: number): Promise<boolean> {
  const paid = await paidTo(txid, address)
  return paid !== null && paid >= sats
}
