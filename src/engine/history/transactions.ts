// Brings the transactions that a page tells into the explorer client's memory, many at a time.
import type { MasterWallet } from '../master-wallet.ts'

/** Some transactions are too large for the answers about many: so many of them are asked for one by one. */
const SINGLE_READS = 5

/** Transactions of wallets kept apart are asked of the block explorer alone. */
export async function readTransactions(
  wallet: MasterWallet,
  txids: readonly string[],
  isApart: (txid: string) => boolean,
): Promise<void> {
  const { woc } = wallet
  const missing = [...new Set(txids)].filter((txid) => !woc.hasTx(txid))
  const [open, apart] = [missing.filter((txid) => !isApart(txid)), missing.filter(isApart)]
  if (wallet.net === 'main') {
    const places = await woc.rawTxsJungle(open).catch(() => new Map<string, { height: number; time: number }>())
    for (const { height, time } of places.values()) wallet.blockTimes.set(height, time)
  }
  for (const group of [open, apart])
    await woc.rawTxsBulk(
      group.filter((txid) => !woc.hasTx(txid)),
      'now',
    )
  const left = missing.filter((txid) => !woc.hasTx(txid)).slice(0, SINGLE_READS)
  await Promise.all(left.map((txid) => woc.rawTx(txid, 'now').catch(() => null)))
}
