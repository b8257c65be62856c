// Keeps pieces that the indexer no longer lists. One of its servers may lack what the others have, and a piece that
// vanished for that reason could be spent as money.
import type { AddressAssets } from '#chain/indexer/classify.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { trulyGone } from '../left-out.ts'
import { itemsAt } from './holdings.ts'

/**
 * Adds to an address's list the pieces that the wallet shows there and the indexer left out, except those that are gone
 * (`trulyGone`).
 */
export async function withUnlisted(wallet: MasterWallet, assets: AddressAssets): Promise<AddressAssets> {
  if (assets.failed) return assets
  // An output that was taken for a piece may turn out to hold tokens, which are listed separately.
  const named = new Set([...assets.protectedOutpoints, ...assets.unknown.map(({ outpoint }) => outpoint)])
  const missing = itemsAt(wallet.ordinals, assets.address).filter(({ outpoint }) => !named.has(outpoint))
  if (missing.length === 0) return assets
  const gone = await trulyGone(wallet, missing)
  const kept = missing.filter(({ outpoint }) => !gone.has(outpoint))
  return {
    ...assets,
    ordinals: [...assets.ordinals, ...kept],
    protectedOutpoints: new Set([...assets.protectedOutpoints, ...kept.map(({ outpoint }) => outpoint)]),
  }
}
