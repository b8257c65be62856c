import { later } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'

const BURST_MS = 50

/** Tells the facade that something in the wallet changed: once for a burst of changes. */
export function changed(wallet: MasterWallet): void {
  if (wallet.closed || !wallet.onChanged || wallet.changedSoon) return
  wallet.changedSoon = later(BURST_MS, () => {
    wallet.changedSoon = null
    try {
      wallet.onChanged?.()
    } catch (error) {
      // A screen that fails must not stop what the wallet is doing.
      console.error('[quenrix] telling the change:', error)
    }
  })
}
