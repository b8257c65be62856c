import { now, timeSince } from '#common/clock.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { FULL_WALK_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Looks for addresses that were used without the wallet knowing, and reads them; gives those it read. It starts behind the
 * known ones, and once a day from the first. No history is asked for before `gate` opens.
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
      // While assets are read, their progress is the one to show.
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
  // What a broken walk did not find is looked for in the next pass: money may lie there.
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
