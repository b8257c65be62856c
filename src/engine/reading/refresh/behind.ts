import { yieldToPage } from '#common/clock.ts'
import type { MasterWallet } from '../../master-wallet.ts'

type Run = () => Promise<void>
type Settled = () => void

/**
 * Runs the remaining steps of a pass in the background, one such run at a time. Of the runs that wait, only the newest
 * will start. Once that run has ended, even if it failed, `settled` is called for all of them.
 */
export function leaveBehind(wallet: MasterWallet, run: Run, settled?: Settled): void {
  const told = settled ? [settled] : []
  if (wallet.assetsRun) wallet.assetsNext = { run, settled: [...(wallet.assetsNext?.settled ?? []), ...told] }
  else start(wallet, run, told)
}

function start(wallet: MasterWallet, run: Run, settled: readonly Settled[]): void {
  const end = () => {
    if (wallet.assetsRun === stage) {
      const next = wallet.assetsNext
      wallet.assetsNext = null
      wallet.assetsRun = null
      if (next) start(wallet, next.run, next.settled)
      else wallet.changed()
    }
    for (const tell of settled)
      try {
        tell()
      } catch (error) {
        console.error('[quenrix] telling the end of a read:', error)
      }
  }
  // If the run fails, the assets stay as they were, and the next pass reads them.
  const stage: Promise<void> = yieldToPage()
    .then(run)
    .catch(() => {})
    .then(end)
  wallet.assetsRun = stage
  wallet.changed()
}
