// Decides which asset lists a read of the chain reads again.
import { ASSET_SWEEP_MAX, COLD_ASSET_REREAD_MS, DEPOSIT_SWEEP_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { depositAddresses } from '../looks/hot-addresses.ts'
import { type ReadPass, rereadAfter } from '../pass.ts'

interface Read {
  address: string
  at: number
}

const oldestFirst = (a: Read, b: Read): number => a.at - b.at

/**
 * Returns the addresses without money whose assets have to be read again. An inscription can come or go without a
 * change of the balance, so addresses that hold or expect assets are read often, and the others now and then.
 */
export function needsAssetScan(wallet: MasterWallet, addresses: readonly string[], pass: ReadPass): string[] {
  const busy = wallet.landingAddresses()
  for (const list of [wallet.ordinals, wallet.tokens, wallet.unknown, wallet.sigils])
    for (const { address } of list) busy.add(address)

  const due: string[] = []
  const stale: Read[] = []
  for (const address of addresses) {
    if (pass.funded.has(address) || pass.results.has(address) || !wallet.lookupKey(address)) continue
    const at = wallet.assetAt.get(address)
    const isDue = [wallet.touched, wallet.cut, wallet.assetsUnread].some((addresses) => addresses.has(address))
    const mayWait = !pass.deep && !isDue
    if (at === undefined || !mayWait) due.push(address)
    else if (busy.has(address)) {
      if (pass.started - at > rereadAfter(pass)) due.push(address)
    } else if (pass.started - at > COLD_ASSET_REREAD_MS) stale.push({ address, at })
  }
  const oldest = stale.sort(oldestFirst).slice(0, ASSET_SWEEP_MAX)
  return [...due, ...oldest.map(({ address }) => address)]
}

/**
 * Leaves out most deposit addresses if the user is waiting. Keeps those where something may have changed, and a few
 * that were read longest ago.
 */
export function capDeposits(wallet: MasterWallet, addresses: readonly string[], pass: ReadPass): string[] {
  if (!pass.full || pass.deep) return [...addresses]
  const identity = wallet.identitySource()?.id
  const deposits = new Set(
    wallet.sources.filter((source) => wallet.deliveredTo(source, identity)).flatMap(depositAddresses),
  )
  const read = addresses.flatMap((address): Read[] => {
    const at = wallet.coinScans.get(address)?.assetsAt || wallet.assetAt.get(address)
    const mayWait = deposits.has(address) && !wallet.touched.has(address) && !wallet.cut.has(address)
    return at && mayWait ? [{ address, at }] : []
  })
  const spared = new Set(
    read
      .sort(oldestFirst)
      .slice(DEPOSIT_SWEEP_MAX)
      .map(({ address }) => address),
  )
  return addresses.filter((address) => !spared.has(address))
}
