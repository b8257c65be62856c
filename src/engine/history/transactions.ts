// Brings the transactions that a page tells into the explorer client's memory, many at a time.
import { within } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Some transactions are too large for the answers about many: so many of them are asked for one by one. */
const SINGLE_READS = 5
/** JungleBus gives one transaction an answer. When it is late, the explorer reads along, so many at a time. */
const AHEAD_MS = 1_000
const ALONG = 100

/** Transactions of wallets kept apart are asked of the block explorer alone. */
export async function readTransactions(
  wallet: MasterWallet,
  txids: readonly string[],
  isApart: (txid: string) => boolean,
): Promise<void> {
  const { woc } = wallet
  const missing = [...new Set(txids)].filter((txid) => !woc.hasTx(txid))
  const open = missing.filter((txid) => !isApart(txid))
  const apart = missing.filter(isApart)
  if (wallet.net === 'main' && open.length > 0) await readFromBoth(wallet, open)
  for (const group of [open, apart])
    await woc.rawTxsBulk(
      group.filter((txid) => !woc.hasTx(txid)),
      'now',
    )
  const left = missing.filter((txid) => !woc.hasTx(txid)).slice(0, SINGLE_READS)
  await Promise.all(left.map((txid) => woc.rawTx(txid, 'now').catch(() => null)))
}

/** JungleBus reads the list from its beginning, and the explorer from its end when that takes long. */
async function readFromBoth({ woc, blockTimes }: MasterWallet, txids: readonly string[]): Promise<void> {
  let isThrough = false
  const jungle = woc
    .rawTxsJungle(txids)
    .then((places) => {
      for (const { height, time } of places.values()) blockTimes.set(height, time)
    })
    .catch(() => {})
    .finally(() => {
      isThrough = true
    })
  const missing = () => txids.filter((txid) => !woc.hasTx(txid))
  await within(AHEAD_MS, jungle, undefined)
  while (!isThrough) {
    const left = missing()
    if (left.length === 0) return
    const along = woc.rawTxsBulk(left.slice(-ALONG), 'now')
    await Promise.race([jungle, along])
    if (missing().length > 0) await along
    // The explorer has none of them, or does not answer.
    if (missing().length === left.length) await jungle
  }
}
