// Brings the transactions that a page tells into the explorer client's memory, many at a time.
import { within } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Some transactions are too large for the answers about many: so many of them are asked for one by one. */
const SINGLE_READS = 5
/** The explorer is asked for so many and then looks what is still missing. When it is late, JungleBus reads along. */
const SLICE = 100
const AHEAD_MS = 1_000

/** Transactions of wallets kept apart are asked of the block explorer alone. */
export async function readTransactions(
  wallet: MasterWallet,
  txids: readonly string[],
  isApart: (txid: string) => boolean,
): Promise<void> {
  const { woc } = wallet
  const missing = [...new Set(txids)].filter((txid) => !woc.hasTx(txid))
  const open = missing.filter((txid) => !isApart(txid))
  if (wallet.net === 'main' && open.length > 0) await readFromBoth(wallet, open)
  else await woc.rawTxsBulk(open, 'now')
  await woc.rawTxsBulk(missing.filter(isApart), 'now')
  const left = missing.filter((txid) => !woc.hasTx(txid)).slice(0, SINGLE_READS)
  await Promise.all(left.map((txid) => woc.rawTx(txid, 'now').catch(() => null)))
}

/**
 * The explorer gives many transactions an answer and reads the list from its beginning; JungleBus gives one, and reads it from
 * its end when that takes long, or what the explorer left out.
 */
async function readFromBoth({ woc, blockTimes }: MasterWallet, txids: readonly string[]): Promise<void> {
  const isThrough = () => txids.every(woc.hasTx)
  const readMany = async () => {
    for (const slice of woc.chunk(txids, SLICE)) await woc.rawTxsBulk(slice, 'now')
  }
  const readEach = async () => {
    const places = await woc.rawTxsJungle(txids.toReversed())
    for (const { height, time } of places.values()) blockTimes.set(height, time)
  }
  const explorer = readMany()
  await within(AHEAD_MS, explorer, undefined)
  if (isThrough()) return
  const jungle = readEach().catch(() => {})
  await Promise.race([explorer, jungle])
  if (!isThrough()) await Promise.all([explorer, jungle])
}
