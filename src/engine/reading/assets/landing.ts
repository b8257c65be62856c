/*
 * Collects addresses from the wallet's last receive address, its Twetch accounts and the keys of
 * its sources into a new set on each call, so a caller such as needsAssetScan can add its own.
 */
import { TWETCH_TEMPLATE_ID } from '#chain/keys/twetch-keys.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { depositAddresses } from '../looks/hot-addresses.ts'

/** The addresses where assets are likely to arrive. They are asked about often, even while they hold no money. */
export function landingAddresses(wallet: MasterWallet): Set<string> {
  const landing = new Set(wallet.twetchAccountAddresses().keys())
  const add = (address: string | null | undefined) => address && landing.add(address)
  const identity = wallet.identitySource()?.id
  add(wallet.lastReceive)
  for (const source of wallet.sources) {
    add(source.twetch?.nftAddress)
    const reserved = wallet.twetchish(source) ? wallet.twetchReservedPaths(source) : new Set<string>()
    for (const { address, path, templateId } of source.keys)
      if (templateId === TWETCH_TEMPLATE_ID || reserved.has(path)) add(address)
    // Sources that are not delivered to the identity add only their Twetch addresses, not their
    // deposit addresses.
    if (!wallet.deliveredTo(source, identity)) continue
    add(wallet.identityAddressOf(source.id))
    depositAddresses(source).forEach(add)
  }
  return landing
}
