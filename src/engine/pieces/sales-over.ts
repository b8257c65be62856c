// What became of things that were put up for sale: the chain tells nobody by itself that one was bought.
import { OP } from '#chain/scripts/opcodes.ts'
import { isListingScript } from '#chain/scripts/records/read.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** An unlocking script that buys ends with OP_0. */
const BUYS = toHex(new Uint8Array([OP.FALSE]))

/** The locks among these that hold nothing any more. One that could not be asked about counts as still for sale. */
export async function salesOver(wallet: MasterWallet, locks: readonly string[]): Promise<SaleOver[]> {
  const spent = [...(await wallet.spentAlready(locks))]
  const over = await Promise.all(spent.map((lock) => endOf(wallet, lock).catch(() => null)))
  return over.filter((sale) => sale !== null)
}

async function endOf({ woc }: MasterWallet, lock: string): Promise<SaleOver | null> {
  const { txid, vout } = splitOutpoint(lock)
  const spend = await woc.spentBy(txid, vout, 'later')
  if (!spend) return null
  const { inputs, outputs } = readTxHex(await woc.rawTx(spend.txid))
  const input = inputs.find((one) => one.txid === txid && one.vout === vout)
  if (!input) return null
  const isMined = spend.status === 'confirmed'
  if (input.unlock.endsWith(BUYS)) return { lock, end: 'sold', isMined }
  const isOffered = outputs.some(({ script }) => isListingScript(script))
  return { lock, end: isOffered ? 'repriced' : 'back', isMined }
}
