// Chooses the addresses whose coins are listed: mostly those where something moved. The others usually keep the coins
// that are loaded.
import { outpointOf } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { isFreshChange } from '../../holdings/fresh-change.ts'
import { COIN_REREAD_MS, COIN_SWEEP_MAX, DOUBT_READ_MAX, PENDING_FRESH_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { itemsAt } from '../assets/holdings.ts'
import { type ReadPass, rereadAfter } from '../pass.ts'
import type { ToCome } from './to-come.ts'

/** What a read knows before it lists any coin. */
export interface Seen {
  addresses: readonly string[]
  /** Addresses that report money, or could not be asked about. */
  funded: ReadonlySet<string>
  /** Whether no balance could be read at all. */
  blind: boolean
  /** Address → its unconfirmed satoshis. */
  pending: ReadonlyMap<string, number>
  /** New money that the balances report, beyond the coins that the wallet held before it asked for the balances. */
  toCome: ReadonlyMap<string, ToCome>
}

export interface Choice {
  /** Every address that may hold coins, in order. Leaves out those in `overflow`. */
  funded: Set<string>
  /** Addresses that report no money although the wallet lists coins there. Those coins have probably been spent. */
  extras: Set<string>
  /** More addresses like `extras`, too many to list at once. */
  overflow: Set<string>
  /** Addresses where nothing has moved since their coins last added up to the balance. */
  unchanged: Set<string>
  toRead: string[]
}

export function chooseAddresses(wallet: MasterWallet, pass: ReadPass, seen: Seen): Choice {
  const { addresses, blind, pending } = seen
  const doubtful = blind ? new Set<string>() : doubtfulAddresses(wallet)
  const extras = new Set<string>()
  const overflow = new Set<string>()
  const funded = new Set<string>()
  for (const address of addresses) {
    if (!seen.funded.has(address) && !pending.get(address)) {
      if (!doubtful.has(address)) continue
      if (extras.size >= DOUBT_READ_MAX) {
        overflow.add(address)
        continue
      }
      extras.add(address)
    }
    funded.add(address)
  }
  const sparing = !blind && (!pass.full || pass.coinsMoved)
  const unchanged = sparing ? unchangedAddresses(wallet, pass, funded, pending) : new Set<string>()
  return { funded, extras, overflow, unchanged, toRead: [...funded].filter((address) => !unchanged.has(address)) }
}

/**
 * Returns the addresses that should report money, because the wallet lists coins there. Ignores coins that the explorer
 * may not count: fresh change, coins just spent, and unconfirmed coins that it has stopped listing.
 */
function doubtfulAddresses(wallet: MasterWallet): Set<string> {
  const spent = wallet.spentLatelyOutpoints()
  const addresses = new Set<string>()
  for (const coin of wallet.utxos) {
    const outpoint = outpointOf(coin)
    const explained = isFreshChange(coin) || wallet.waiting.get(outpoint)?.gone !== undefined || spent.has(outpoint)
    if (!explained) addresses.add(coin.address)
  }
  return addresses
}

/** Returns the addresses where nothing moved, except a few that were read longest ago and are due again. */
function unchangedAddresses(
  wallet: MasterWallet,
  pass: ReadPass,
  funded: ReadonlySet<string>,
  pending: ReadonlyMap<string, number>,
): Set<string> {
  // The chain should have listed this change by now. It may already be spent, so read its address again.
  const isOverdue = (coin: Coin) => coin.pendingChange && !isFreshChange(coin)
  const overdue = new Set(wallet.utxos.filter(isOverdue).map(({ address }) => address))
  const unchanged = new Set<string>()
  const stale: { address: string; at: number }[] = []
  for (const address of funded) {
    const scan = wallet.coinScans.get(address)
    const balance = wallet.reported.get(address)
    const same =
      scan &&
      balance &&
      !pass.verify.has(address) &&
      !overdue.has(address) &&
      scan.confirmed === balance.confirmed &&
      scan.unconfirmed === balance.unconfirmed &&
      (scan.pending ?? 0) === (pending.get(address) ?? 0) &&
      (wallet.touched.get(address) ?? 0) < scan.at
    if (!same) continue
    unchanged.add(address)
    if (pass.started - scan.at > COIN_REREAD_MS) stale.push({ address, at: scan.at })
  }
  stale.sort((a, b) => a.at - b.at)
  for (const { address } of stale.slice(0, COIN_SWEEP_MAX)) unchanged.delete(address)
  return unchanged
}

/** Those of the addresses whose unconfirmed balance has to be asked for again. */
export function pendingDue(wallet: MasterWallet, addresses: readonly string[]): string[] {
  const called = new Set(addresses)
  const fresh = (address: string) => now() - (wallet.pendingAt.get(address)?.at ?? 0) <= PENDING_FRESH_MS
  return wallet.pendingWanted().filter((address) => called.has(address) && !fresh(address))
}

/** When and how the assets of the addresses are read, if at all. */
export interface AssetLanes {
  /** Read whole, right away. */
  now: string[]
  /** Busy addresses, whose assets are worked out from how their coins changed. */
  delta: string[]
  /** Read after the money. */
  later: string[]
}

export function assetLanes(wallet: MasterWallet, pass: ReadPass, { funded, extras, unchanged }: Choice): AssetLanes {
  const lanes: AssetLanes = { now: [], delta: [], later: [] }
  const landing = wallet.landingAddresses()
  const assetsAt = (address: string) => wallet.coinScans.get(address)?.assetsAt ?? 0
  const mayHaveCome = (address: string) => landing.has(address) && pass.started - assetsAt(address) > rereadAfter(pass)
  const carriesAssets = (address: string) => itemsAt(wallet.utxos, address).some(({ holds }) => holds)
  const laneOf = (address: string): 'now' | 'later' | null => {
    if (extras.has(address)) return pass.deep || mayHaveCome(address) || carriesAssets(address) ? 'later' : null
    if (!unchanged.has(address) || pass.deep) return 'now'
    if (wallet.cut.has(address)) return 'later'
    if (assetsAt(address) === 0 || (wallet.touched.get(address) ?? 0) >= assetsAt(address)) return 'now'
    return wallet.assetsUnread.has(address) || mayHaveCome(address) ? 'later' : null
  }
  for (const address of funded) {
    if (!wallet.lookupKey(address)) continue
    const lane = laneOf(address)
    const delta = lane === 'now' && wallet.busyDeltaOk(address, pass)
    if (lane) lanes[delta ? 'delta' : lane].push(address)
    // An inscription may arrive without a coin that the explorer lists, so the coins don't always reveal it.
    if (delta && mayHaveCome(address)) lanes.later.push(address)
  }
  return lanes
}
