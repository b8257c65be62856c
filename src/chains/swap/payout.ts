import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'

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

/** Whether the transaction is known and pays the address at least this much; false if nobody can say. */
export async function payoutArrived(txid: string, address: string, sats: number): Promise<boolean> {
  const paid = await paidTo(txid, address)
  return paid !== null && paid >= sats
}

/** How much less than promised may come, as a fraction. The price may change between the offer and the order. */
const SHORT_BY = 0.02

/** Whether what came (satoshis) falls short of what the partner promised (`least`, in BSV). */
export const isShort = ({ least = '0' }: { least?: string }, came: number): boolean =>
  came < Number(wholeUnits(least, 8)) * (1 - SHORT_BY)
