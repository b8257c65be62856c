import { now, timeSince } from '#common/clock.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { FULL_WALK_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Searches for addresses that were used without this wallet's knowledge, reads their coins, and returns the new ones.
 * Usually starts after the known addresses. Starts from the first one once a day, and if only some wallets are read.
 * Waits for `gate` before it asks for any history.
 */
export async function walkAndRead(
  wallet: MasterWallet,
  sources: readonly WalletSource[],
  pass: ReadPass,
  gate: Promise<void>,
): Promise<string[]> {
  const begun = now()
  const frontier = !pass.partial && timeSince(wallet.lastFullWalk) < FULL_WALK_MS
  let whole = true
  const found = await wallet.discover(
    sources,
    (progress) => {
      // As long as assets are being read, their progress is what the user sees.
      if (pass.assetsIn) pass.onProgress?.(progress)
    },
    {
      frontier,
      after: gate,
      onFailed: () => {
        whole = false
      },
    },
  )
  // If the search broke off, the next pass repeats it: there may be money at the addresses that it missed.
  if (!pass.partial && whole) {
    wallet.lastDiscovery = now()
    if (!frontier) wallet.lastFullWalk = pass.started
  }
  wallet.discovered = found
  const fresh = found.filter((address) => !pass.read.has(address) && wallet.lookupKey(address))
  if (fresh.length > 0) await wallet.readCoins(fresh, pass, false)
  pass.ms.walk = now() - begun
  return fresh
}
