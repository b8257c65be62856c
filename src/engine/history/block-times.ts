import { fromHex } from '#common/bytes.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Where the timestamp starts in a block's 80-byte header. */
const TIME_AT = 68

/** When a block was mined, in Unix seconds; null if its header could not be read, which is not tried again. */
export async function blockTime(wallet: MasterWallet, height: number): Promise<number | null> {
  const known = wallet.blockTimes.get(height)
  if (known !== undefined) return known
  const header = await wallet.woc.blockHeader(height).catch(() => null)
  const time = header === null ? null : new DataView(fromHex(header).buffer).getUint32(TIME_AT, true)
  wallet.blockTimes.set(height, time)
  return time
}
