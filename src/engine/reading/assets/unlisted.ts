// Pieces that the indexer no longer lists. One of its servers may lack what the others have: a piece that is hidden for that
// would count as money, and be spent as such.
import type { AddressAssets } from '#chain/indexer/classify.ts'
import type { Piece } from '#common/types/wallet.ts'
import { WAITING_ASK_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { itemsAt } from './holdings.ts'

/** The list of an address, with the pieces shown there that it lacks although nobody spent them. */
export async function withUnlisted(wallet: MasterWallet, assets: AddressAssets): Promise<AddressAssets> {
  if (assets.failed) return assets
  // What was taken for a piece may turn out to be tokens, which have a list of their own.
  const named = new Set([...assets.protectedOutpoints, ...assets.unknown.map(({ outpoint }) => outpoint)])
  const missing = itemsAt(wallet.ordinals, assets.address).filter(({ outpoint }) => !named.has(outpoint))
  if (missing.length === 0) return assets
  const asked = missing.slice(0, WAITING_ASK_MAX)
  const fates = await Promise.all(asked.map((piece) => isThere(wallet, piece)))
  // Where one of many is still there, those that nobody asked for are taken to be there as well.
  const isAnyThere = fates.some(Boolean)
  const kept = missing.filter((_, place) => fates[place] ?? isAnyThere)
  return {
    ...assets,
    ordinals: [...assets.ordinals, ...kept],
    protectedOutpoints: new Set([...assets.protectedOutpoints, ...kept.map(({ outpoint }) => outpoint)]),
  }
}

/** Yes as well when the chain cannot say: the next list is compared again. */
async function isThere({ woc }: MasterWallet, { txid, vout }: Piece): Promise<boolean> {
  const spend = await woc.spentBy(txid, vout, 'later').catch(() => null)
  return spend === null && (await woc.txKnown(txid, 'later')) !== false
}
