import { now } from '#common/clock.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { protect } from '../holdings/protect.ts'
import { SIGIL_TOLD_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

const keyOf = (outpoint: string): string => outpoint.replace('.', '_')

/**
 * Returns the list, together with Sigils that the indexer leaves out. Those stay for a while after the wallet was
 * handed their transactions, or after the chain called them unspent.
 */
export function keepTold(wallet: MasterWallet, list: readonly SigilAsset[]): SigilAsset[] {
  const listed = new Set(list.map(({ outpoint }) => keyOf(outpoint)))
  const kept: SigilAsset[] = []
  for (const [told, { asset, at }] of wallet.sigilsTold) {
    const outpoint = keyOf(told)
    const gone =
      listed.has(outpoint) ||
      wallet.spentByUs.has(outpoint) ||
      now() - at > SIGIL_TOLD_MS ||
      !wallet.lookupKey(asset.address)
    if (gone) {
      wallet.sigilsTold.delete(told)
      continue
    }
    kept.push(asset)
    protect(wallet, [outpoint])
  }
  return kept.length > 0 ? [...list, ...kept] : [...list]
}
