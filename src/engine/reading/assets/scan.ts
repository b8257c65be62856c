import { classifyAddress } from '#chain/indexer/classify.ts'
import { mapLimited } from '#common/map-limited.ts'
import { ensureOpen } from '../../contents/close.ts'
import { ASSET_CONCURRENCY } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'
import { tellAssetLists } from '../progress.ts'
import { withUnlisted } from './unlisted.ts'

/**
 * Reads the asset lists of the addresses, up to the limit in the settings. Calls `onCount` with the number of rows read
 * so far, without those of tokens. Set the lane "now" if the user is waiting for the lists.
 */
export async function scanAssets(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  showProgress: boolean,
  onCount?: (rows: number) => void,
  lane?: 'now',
): Promise<void> {
  const rowsAt = new Map<string, number>()
  let sum = 0
  const count = (address: string, rows: number) => {
    const more = rows - (rowsAt.get(address) ?? 0)
    if (more <= 0) return
    rowsAt.set(address, rows)
    sum += more
    onCount?.(sum)
  }

  const scan = async (address: string) => {
    ensureOpen(wallet)
    const result = await classifyAddress(address, wallet.lookupKey(address)?.sourceId ?? '', {
      maxPerAddress: wallet.settings.maxAssetsPerAddress,
      ...(lane && { lane }),
      patient: pass.behind && !lane,
      onPage: count,
    })
    pass.results.set(address, await withUnlisted(wallet, result))
    pass.deltas.delete(address)
    count(address, result.total)
  }
  await mapLimited(addresses, ASSET_CONCURRENCY, scan, (done, total) => {
    if (showProgress) tellAssetLists(pass, done, total, wallet.ordinals.length)
  })
}
