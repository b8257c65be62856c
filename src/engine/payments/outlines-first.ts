import type { Lane } from '#chain/explorer/scheduler.ts'
import type { SourceReader } from '#chain/payments/sources.ts'
import { within } from '#common/clock.ts'
import { keepOutline } from '../history/kept-page.ts'
import { withLargeFiles } from '../history/transactions.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Reads the transactions that the coins of a payment come from. Their outlines are enough to sign it: then the change of
 * a large file can pay without the file. Don't use this if the payment is handed on together with those transactions.
 */
export function outlinesFirst(wallet: MasterWallet): SourceReader {
  const { woc } = wallet
  const isUnread = (txid: string) => woc.readTx(txid) === undefined
  // Miners may lose a transaction that is in no block yet. The wallet can only send it again if it has the whole one.
  const mayBeLost = async (txid: string) =>
    wallet.utxos.some((coin) => coin.txid === txid && (coin.pendingChange || coin.unconfirmed)) &&
    !(await woc.txKnown(txid, 'now'))
  return {
    rawTx: async (txid, lane) => {
      if (isUnread(txid) || (!woc.hasTx(txid) && (await mayBeLost(txid)))) await woc.rawTx(txid, lane)
      keepOutline(wallet, txid)
      return woc.readTx(txid) ?? woc.rawTx(txid, lane)
    },
    rawTxsBulk: (txids, lane) => woc.rawTxsBulk(txids.filter(isUnread), lane),
  }
}

/** How long to wait for a whole transaction of which there is an outline. */
const WHOLE_MS = 8_000

/**
 * Reads a whole transaction, which a payment can be handed on with. Returns null if it carries a large file, or one
 * that takes long: the wallet no longer knows how large a file is that it has sold.
 */
export async function wholeUnlessLarge(wallet: MasterWallet, txid: string, lane?: Lane): Promise<string | null> {
  const { woc } = wallet
  if (withLargeFiles(wallet).has(txid)) return null
  const whole = woc.rawTx(txid, lane)
  return woc.outlines.has(txid) ? within(WHOLE_MS, whole, null) : whole
}

/** Reads whole transactions. Only those that carry large files are read as outlines. */
export function wholeFirst(wallet: MasterWallet): SourceReader {
  const { woc } = wallet
  const large = withLargeFiles(wallet)
  const outlines = outlinesFirst(wallet)
  return {
    rawTx: async (txid, lane) => (await wholeUnlessLarge(wallet, txid, lane)) ?? outlines.rawTx(txid, lane),
    rawTxsBulk: (txids, lane) =>
      woc.rawTxsBulk(
        txids.filter((txid) => !large.has(txid) && !woc.outlines.has(txid)),
        lane,
      ),
  }
}
