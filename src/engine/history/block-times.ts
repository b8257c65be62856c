import { fromHex } from '#common/bytes.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Where the timestamp starts in a block's 80-byte header. */
const TIME_AT = 68

/** When a block was mined, in Unix seconds; null if its header can't be read now. */
export async function blockTime(wallet: MasterWallet, height: number): Promise<number | null> {
  const known = wallet.blockTimes.get(height)
  if (known !== undefined) return known
  const header = await wallet.woc.blockHeader(height).catch(() => null)
  if (header === null) return null
  const time = new DataView(fromHex(header).buffer).getUint32(TIME_AT, true)
  wallet.blockTimes.set(height, time)
  return time
}
