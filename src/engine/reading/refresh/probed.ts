import { within } from '#common/clock.ts'
import { PROBE_WAIT_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/**
 * Waits a few seconds for a search that is still looking for addresses. Reads the coins of those that are new to this
 * pass, and returns these addresses.
 */
export async function readProbed(
  wallet: MasterWallet,
  promised: Promise<readonly string[]>,
  pass: ReadPass,
): Promise<string[]> {
  const found = await within(PROBE_WAIT_MS, promised, []).catch(() => [])
  const fresh = [...new Set(found)].filter((address) => wallet.lookupKey(address) && !pass.read.has(address))
  if (fresh.length > 0) await wallet.readCoins(fresh, pass, false)
  return fresh
}
