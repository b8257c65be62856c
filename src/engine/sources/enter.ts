import type { KeyMaterial } from '#chain/keys/key-material.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { ensureOpen } from '../contents/close.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { refusePocketName } from './apart.ts'
import { makeMaterial } from './keys.ts'

/** Adds a wallet at the end of the list, and gives it the keys that every wallet with an identity holds. */
export function enter(
  wallet: MasterWallet,
  source: WalletSource,
  material: KeyMaterial | null = makeMaterial(source),
): WalletSource {
  // A wallet added after the lock would never be saved.
  ensureOpen(wallet)
  if (!source.keepApart) refusePocketName(source.label)
  if (material) wallet.material.set(source.id, material)
  wallet.contents.sources = [...wallet.sources, source]
  wallet.invalidateKeys()
  wallet.ensureIdentityKeys()
  // This may be an old wallet that the user brings back, and that was paying when the app ended.
  wallet.restoreCutShort()
  return source
}
