import { now, timeSince } from '#common/clock.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { FULL_WALK_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Looks for addresses that were used without the wallet's knowledge, and reads them; returns those it read. It starts
 * after the known ones, but once a day from the first. It asks for no history before `gate` opens.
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
  // A walk that broke off is repeated in the next pass: there may be money in what it missed.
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
