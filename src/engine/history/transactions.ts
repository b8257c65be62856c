// Loads the transactions that a page describes into the explorer client's memory, many at a time.
import { within } from '#common/clock.ts'
import { ensureOpen } from '../contents/close.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keepOutline } from './kept-page.ts'

/**
 * If the explorer's answers lack some transactions, perhaps because they are too large, at most this many are fetched
 * one by one.
 */
const SINGLE_READS = 5
/** How many transactions the explorer is asked for at a time. */
const SLICE = 100
/** If the explorer has not finished after this time, JungleBus is asked, too. */
const AHEAD_MS = 1_000
/** From this size on, a file counts as large: on a phone, it takes seconds to fetch. */
const LARGE_BYTES = 1_000_000

/**
 * Fetches the transactions that are not in memory yet. For wallets that are kept apart from the others, JungleBus is
 * never asked: it could tell that they belong to the same user.
 */
export async function readTransactions(
  wallet: MasterWallet,
  txids: readonly string[],
  isApart: (txid: string) => boolean,
): Promise<void> {
  const { woc } = wallet
  const missing = [...new Set(txids)].filter((txid) => woc.readTx(txid) === undefined)
  const open = missing.filter((txid) => !isApart(txid))
  if (wallet.net === 'main' && open.length > 0) await readFromBoth(wallet, open)
  else await woc.rawTxsBulk(open, 'now')
  await woc.rawTxsBulk(missing.filter(isApart), 'now')
  const left = missing.filter((txid) => !woc.hasTx(txid)).slice(0, SINGLE_READS)
  await Promise.all(left.map((txid) => readOne(wallet, txid, isApart)))
}

async function readOne({ woc }: MasterWallet, txid: string, isApart: (txid: string) => boolean): Promise<void> {
  // Don't use `rawTx` for wallets that are kept apart: it asks JungleBus if the explorer fails.
  await (isApart(txid) ? woc.rawTxsBulk([txid], 'now') : woc.rawTx(txid, 'now')).catch(() => {})
}

/** Returns the transactions whose large files are known to the wallet but were not fetched yet. */
export function largeAmong({ ordinals, woc }: MasterWallet, txids: Iterable<string>): ReadonlySet<string> {
  const large = new Set(ordinals.flatMap(({ txid, size }) => ((size ?? 0) >= LARGE_BYTES ? txid : [])))
  return new Set([...txids].filter((txid) => large.has(txid) && woc.readTx(txid) === undefined))
}

/** Fetches transactions that carry large files. If they shared a phone's line, none of them would come in time. */
export async function readLarge(
  wallet: MasterWallet,
  txids: Iterable<string>,
  isApart: (txid: string) => boolean,
): Promise<void> {
  for (const txid of txids) {
    ensureOpen(wallet)
    await readOne(wallet, txid, isApart)
    if (!wallet.woc.hasTx(txid)) continue
    keepOutline(wallet, txid)
    // The next save includes it, even if the user leaves before the other files have come.
    wallet.snapshot()
  }
}

/**
 * Asks the explorer for many transactions at a time, from the start of the list. If that takes long or leaves some out,
 * also asks JungleBus for single transactions, from the end of the list.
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
