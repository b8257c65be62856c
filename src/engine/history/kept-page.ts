// Keeps the transactions of the history's first page in the wallet file, so that the app need not fetch them again
// after the next unlock.
import { txidOf } from '#chain/tx/read.ts'
import type { WalletSnapshot } from '#common/types/wallet-file.ts'
import { rowsOf } from '../contents/saved-rows.ts'
import { PAGE_KEPT_DIGITS, PAGE_KEPT_MAX, PAGE_KEPT_TX_DIGITS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Remembers the transactions that the first page was made from, and the heights of their blocks. */
export function keepPage(wallet: MasterWallet, txids: ReadonlySet<string>, heights: ReadonlySet<number>): void {
  const { pageKept } = wallet
  if ([...txids].every((txid) => pageKept.txids.has(txid))) return
  // Also keep the transactions of earlier first pages: this page may show only one wallet, or fewer lines.
  wallet.pageKept = { txids: newest(txids, pageKept.txids), heights: newest(heights, pageKept.heights) }
  // This doesn't save the wallet file right away, but the next save will include the page.
  wallet.snapshot()
}

const newest = <Item>(now: ReadonlySet<Item>, before: ReadonlySet<Item>): ReadonlySet<Item> =>
  new Set([...new Set([...now, ...before])].slice(0, PAGE_KEPT_MAX))

/**
 * Returns the page's transactions and block times for the wallet file. Leaves out transactions that are too long, or
 * for which there is no room left.
 */
export function keptPageRows({
  woc,
  pageKept,
  blockTimes,
}: MasterWallet): Pick<WalletSnapshot, 'pageTxs' | 'pageTimes'> {
  const pageTxs: (readonly [string, string])[] = []
  let room = PAGE_KEPT_DIGITS
  for (const txid of pageKept.txids) {
    const hex = woc.keptTx(txid)
    if (hex === undefined || hex.length > Math.min(room, PAGE_KEPT_TX_DIGITS)) continue
    room -= hex.length
    pageTxs.push([txid, hex])
  }
  const pageTimes = [...pageKept.heights].flatMap((height) => {
    const time = blockTimes.get(height)
    return time ? [[height, time] as const] : []
  })
  return { ...(pageTxs.length > 0 && { pageTxs }), ...(pageTimes.length > 0 && { pageTimes }) }
}

export function takeKeptPage(wallet: MasterWallet, saved: WalletSnapshot): void {
  const txs = rowsOf(saved.pageTxs, 'text', 'text').filter(([txid, hex]) => txidOf(hex) === txid)
  const times = rowsOf(saved.pageTimes, 'number', 'number')
  for (const [txid, hex] of txs) wallet.woc.keepTx(txid, hex)
  for (const [height, time] of times) wallet.blockTimes.set(height, time)
  wallet.pageKept = { txids: new Set(txs.map(([txid]) => txid)), heights: new Set(times.map(([height]) => height)) }
}
