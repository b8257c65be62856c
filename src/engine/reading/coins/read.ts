import type { Coin } from '#common/types/wallet.ts'
import type { ReadPass } from '../pass.ts'
import type { AddressReads } from './address.ts'
import type { AssetChecks } from './asset-checks.ts'
import type { AssetLanes, Choice, Seen } from './choose-addresses.ts'

/** The state of a read once the coins of its addresses are listed. */
export interface CoinRead {
  addresses: readonly string[]
  pass: ReadPass
  /** Whether this is the first read of its pass. */
  first: boolean
  seen: Seen
  choice: Choice
  lists: AddressReads
  /** Outpoints of coins that are spent or lost. */
  gone: ReadonlySet<string>
  /** The coins that the addresses hold now. Those that were just listed are not marked yet with what they carry. */
  coins: Coin[]
  /** Whether every list failed. */
  down: boolean
  lanes: AssetLanes
  checks: AssetChecks
  /** The coins of busy addresses before the read. */
  loadedAt: ReadonlyMap<string, Coin[]>
}
