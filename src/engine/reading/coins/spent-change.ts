import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { WAITING_ASK_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { Listing } from '../pass.ts'

/**
 * Fresh change that is held while the explorer does not list it yet, but that another device of the same phrase has spent:
 * the outpoints. `funded` are those of the read addresses that report anything at all.
 */
export async function spentChange(
  { utxos, woc }: MasterWallet,
  addresses: readonly string[],
  funded: ReadonlySet<string>,
  listings: ReadonlyMap<string, Listing>,
): Promise<string[]> {
  const read = new Set(addresses)
  const spent: string[] = []
  const missing: Coin[] = []
  for (const coin of utxos) {
    if (!coin.pendingChange || !read.has(coin.address)) continue
    const outpoint = outpointOf(coin)
    const listing = listings.get(coin.address)
    if (listing?.spent.has(outpoint)) spent.push(outpoint)
    else if (listing ? !listing.seen.has(outpoint) : !funded.has(coin.address)) missing.push(coin)
  }
  const asked = missing.slice(0, WAITING_ASK_MAX)
  const spends = await Promise.all(asked.map(({ txid, vout }) => woc.spentBy(txid, vout, 'later').catch(() => null)))
  return [...spent, ...asked.filter((_, i) => spends[i]).map(outpointOf)]
}
