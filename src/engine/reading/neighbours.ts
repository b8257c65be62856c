// What a pass asks of members that other folders bring to the wallet. It does without those that are not there.
import type { Coin, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { Holding } from './coin-holds.ts'
import type { Listing, ReadPass } from './pass.ts'

type Addresses = readonly string[]

/**
 * `ReadingMethods` has members of all these names except `watchTwetch`. A signature changed there
 * has to be changed here as well, since callers that go through `around` see only this one.
 */
interface Neighbours {
  assetStage(pass: ReadPass, keyed: Addresses): Promise<void>
  scanAssets(
    addresses: Addresses,
    pass: ReadPass,
    showProgress: boolean,
    onCount?: (checked: number) => void,
    lane?: 'now',
  ): Promise<void>
  needsAssetScan(addresses: Addresses, pass: ReadPass): string[]
  settleAssets(addresses: Addresses, pass: ReadPass): Promise<void>
  landingAddresses(): ReadonlySet<string>
  busyDelta(
    addresses: Addresses,
    pass: ReadPass,
    loadedAt: ReadonlyMap<string, Coin[]>,
    listings: ReadonlyMap<string, Listing>,
    gone: ReadonlySet<string>,
    indexRows: ReadonlyMap<string, unknown>,
    satsByOutpoint: ReadonlyMap<string, number>,
  ): Promise<string[]>
  identifyCoins(funded: Addresses, pass: ReadPass): ReadonlyMap<string, Holding>
  watchTwetch(sources: readonly WalletSource[]): Promise<string[]>
}

/**
 * Returns the same wallet under another type; nothing is copied or checked at run time. `Partial`
 * makes each member possibly undefined, so a caller has to allow for that, for example with `?.`.
 */
export const around = (wallet: MasterWallet): Partial<Neighbours> => wallet as Partial<Neighbours>
