import type { MasterWallet } from '../master-wallet.ts'

interface Footprint {
  coins: number
  pieces: number
  keys: number
  /** How many transactions are kept in memory. */
  txs: number
  /** The size of the transactions in memory, in megabytes. */
  txMB: number
}

/** How much the wallet holds in memory. */
export function footprint(wallet: MasterWallet): Footprint {
  const { count, chars } = wallet.woc.txCacheSize()
  return {
    coins: wallet.utxos.length,
    pieces: wallet.ordinals.length + wallet.sigils.length + wallet.unknown.length + wallet.tokens.length,
    keys: wallet.sources.reduce((sum, { keys }) => sum + keys.length, 0),
    txs: count,
    txMB: Math.round(chars / 2 ** 20),
  }
}
