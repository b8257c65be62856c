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

/** Returns the transactions that are known to carry large files. Those that only moved such a file are small. */
export const withLargeFiles = ({ ordinals }: MasterWallet): ReadonlySet<string> =>
  new Set(
    ordinals.flatMap(({ txid, origin, size }) => ((size ?? 0) >= LARGE_BYTES ? (origin?.slice(0, 64) ?? txid) : [])),
  )

/** Returns the transactions that are known to be large, by their files or by `sizes`, but were not fetched yet. */
export function largeAmong(wallet: MasterWallet, txids: Iterable<string>): ReadonlySet<string> {
  const { woc } = wallet
  const files = withLargeFiles(wallet)
  const isLarge = (txid: string) => files.has(txid) || (woc.sizes.get(txid) ?? 0) >= LARGE_BYTES
  return new Set([...txids].filter((txid) => isLarge(txid) && woc.readTx(txid) === undefined))
}

/** The large files that each wallet waits for, by txid. */
const coming = new WeakMap<MasterWallet, Map<string, Promise<void>>>()

/**
 * Fetches transactions that carry large files, one after the other, even if several pages ask for them. If they shared
 * a phone's line, none of them would come in time.
 */
export async function readLarge(
  wallet: MasterWallet,
  txids: ReadonlySet<string>,
  isApart: (txid: string) => boolean,
): Promise<void> {
  const files = coming.get(wallet) ?? new Map<string, Promise<void>>()
  coming.set(wallet, files)
  const read = async (txid: string, before: Promise<void> | undefined) => {
    await before
    ensureOpen(wallet)
    await readOne(wallet, txid, isApart)
    files.delete(txid)
    if (!wallet.woc.hasTx(txid)) return
    keepOutline(wallet, txid)
    // The next save includes it, even if the user leaves before the other files have come.
    wallet.snapshot()
  }
  for (const txid of txids) if (!files.has(txid)) files.set(txid, read(txid, [...files.values()].at(-1)))
  await Promise.all([...txids].map((txid) => files.get(txid)))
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
