// The phrases that may be Twetch accounts, for the screens.
import { addressOf } from '#chain/keys/address.ts'
import { TWETCH_ACCOUNT_PATH, TWETCH_NFT_PATH } from '#chain/twetch/keys.ts'
import { pictureUrls } from '#chain/twetch/pictures.ts'
import type { TwetchWallet } from '#common/types/facade-twetch.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Keeps the order of the wallet's sources; an empty array from the callback drops a source from
 * the result.
 */
export function twetchWallets(wallet: MasterWallet): TwetchWallet[] {
  const apart = wallet.apartSourceIds()
  return wallet.sources.flatMap((source) => {
    const { id, kind, role, label, twetch = null } = source
    const root = wallet.material.get(id)?.root
    // Both addresses are derived from the root, so a phrase without one in `material` cannot be
    // listed. `looksLikeTwetch` does not filter: phrases that do not look like Twetch's are listed
    // too.
    if (kind !== 'mnemonic' || !root || role === 'native' || apart.has(id)) return []
    return {
      sourceId: id,
      label,
      accountAddress: addressOf(root.at(TWETCH_ACCOUNT_PATH).publicKey),
      nftAddress: addressOf(root.at(TWETCH_NFT_PATH).publicKey),
      looksLikeTwetch: wallet.twetchish(source),
      twetch,
      iconUrls: twetch?.icon ? pictureUrls(twetch.icon) : [],
    }
  })
}
