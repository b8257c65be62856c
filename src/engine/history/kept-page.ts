// Keeps the transactions of the history's first page in the wallet file, and the outlines of large ones, so that the
// app need not fetch them again after the next unlock.
import { outlineOf } from '#chain/tx/outline.ts'
import { readTxHex, txidOf } from '#chain/tx/read.ts'
import { isHex } from '#common/bytes.ts'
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
  for (const txid of txids) keepOutline(wallet, txid)
  // This doesn't save the wallet file right away, but the next save will include the page.
  wallet.snapshot()
}

/**
 * If a transaction is too long for the wallet file, keeps its outline there. Then nobody has to fetch the large file
 * that it carries again.
 */
export function keepOutline(wallet: MasterWallet, txid: string): void {
  const { woc, pageKept } = wallet
  const hex = woc.keptTx(txid)
  if (hex === undefined || hex.length <= PAGE_KEPT_TX_DIGITS || woc.outlines.has(txid)) return
  const outline = outlineOf(hex)
  if (outline.length > PAGE_KEPT_TX_DIGITS) return
  woc.outlines.set(txid, outline)
  wallet.pageKept = { ...pageKept, txids: newest(new Set([txid]), pageKept.txids) }
}

const newest = <Item>(now: ReadonlySet<Item>, before: ReadonlySet<Item>): ReadonlySet<Item> =>
  new Set([...new Set([...now, ...before])].slice(0, PAGE_KEPT_MAX))

/**
 * Returns the transactions or their outlines, and the block times, for the wallet file. Leaves out what is too long, or
 * what there is no room left for.
 */
export function keptPageRows({
  woc,
  pageKept,
  blockTimes,
}: MasterWallet): Pick<WalletSnapshot, 'pageTxs' | 'pageTimes'> {
  const pageTxs: (readonly [string, string])[] = []
  let room = PAGE_KEPT_DIGITS
  for (const txid of pageKept.txids) {
    const hex = woc.outlines.get(txid) ?? woc.keptTx(txid)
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

/** Whether the text is a transaction. One that is not would keep the history from opening. */
function isReadable(hex: string): boolean {
  try {
    readTxHex(hex)
    return isHex(hex)
  } catch {
    return false
  }
}

export function restorePage(wallet: MasterWallet, saved: WalletSnapshot): void {
  const txs = rowsOf(saved.pageTxs, 'text', 'text').filter(([, hex]) => isReadable(hex))
  const times = rowsOf(saved.pageTimes, 'number', 'number')
  // Whatever is not the very transaction can only be its outline.
  for (const [txid, hex] of txs)
    if (txidOf(hex) === txid) wallet.woc.keepTx(txid, hex)
    else wallet.woc.outlines.set(txid, hex)
  for (const [height, time] of times) wallet.blockTimes.set(height, time)
  wallet.pageKept = { txids: new Set(txs.map(([txid]) => txid)), heights: new Set(times.map(([height]) => height)) }
}
