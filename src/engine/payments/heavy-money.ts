import { sourceTxids } from '#chain/payments/coin-inputs.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { largeAmong } from '../history/transactions.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openUnsent } from './following/after-all.ts'

/**
 * Returns the outpoints of coins that came together with a large file which is not in memory. Nobody can sign with a coin
 * before its transaction is read. On a phone's line, that would take longer than a payment waits, and anybody can send
 * such coins.
 */
export function moneyWithFiles(wallet: MasterWallet): string[] {
  const { utxos } = wallet
  const large = largeAmong(
    wallet,
    utxos.map(({ txid }) => txid),
  )
  // The next payment has to spend a coin of each payment that was given up, so that the earlier one can't go out as well.
  const needed = new Set(openUnsent(wallet).flatMap(({ inputs }) => inputs))
  return utxos.filter((coin) => large.has(coin.txid) && !needed.has(outpointOf(coin))).map(outpointOf)
}

/**
 * Call this when a payment with these coins has failed. If it waited for a large file, the next payment knows the size of
 * that file, and takes other coins.
 */
export function weighUnread({ woc }: MasterWallet, coins: readonly Coin[]): void {
  const unread = sourceTxids(coins).filter((txid) => woc.readTx(txid) === undefined)
  if (unread.length > 0) void woc.weigh(unread).catch(() => {})
}
