// Unconfirmed coins, which the explorer may list at one read and not at the next.
import { outpointOf } from '#chain/payments/spendable.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { isFreshChange } from '../../holdings/fresh-change.ts'
import { MEMPOOL_HOLD_MS, WAITING_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { indexSaidInTime, trulyGone } from '../../reading/left-out.ts'

/** What the explorer listed at an address that was read whole. */
export interface ListedCoins {
  seen: ReadonlySet<string>
  /** Listed coins that an unconfirmed transaction spends. */
  spent: ReadonlySet<string>
}

/**
 * Keeps track of unconfirmed coins after a read of the chain. Returns the outpoints of those that the wallet must drop,
 * because they are spent or the chain has lost them. `funded` are the addresses that may hold money.
 */
export async function settleWaiting(
  wallet: MasterWallet,
  coins: readonly Coin[],
  addresses: Iterable<string>,
  funded: ReadonlySet<string>,
  lists: ReadonlyMap<string, ListedCoins>,
): Promise<Set<string>> {
  const { waiting } = wallet
  for (const coin of coins) {
    const outpoint = outpointOf(coin)
    waiting.delete(outpoint)
    if (coin.unconfirmed) waiting.set(outpoint, { address: coin.address })
  }
  const over = new Set<string>()
  if (waiting.size === 0) return over

  const end = (outpoint: string) => {
    waiting.delete(outpoint)
    over.add(outpoint)
  }
  const read = new Set(addresses)
  const spentByUs = wallet.spentLatelyOutpoints()
  const time = now()
  const missing: string[] = []
  const old: string[] = []
  for (const [outpoint, coin] of waiting) {
    const list = lists.get(coin.address)
    if (!wallet.lookupKey(coin.address)) waiting.delete(outpoint)
    else if (!read.has(coin.address)) continue
    else if (list?.spent.has(outpoint) || spentByUs.has(outpoint)) end(outpoint)
    else if (!list?.seen.has(outpoint)) {
      if (list || !funded.has(coin.address)) coin.gone ??= time
      if (coin.gone !== undefined) (time - coin.gone > MEMPOOL_HOLD_MS ? old : missing).push(outpoint)
    }
  }
  for (const outpoint of waiting.keys()) {
    if (waiting.size <= WAITING_MAX) break
    waiting.delete(outpoint)
  }
  // These coins have been missing for too long. Ask the indexer whether they are in a block after all.
  const said = old.length > 0 ? await indexSaidInTime(wallet, old) : null
  for (const outpoint of old) {
    const coin = waiting.get(outpoint)
    const row = said?.get(outpoint)
    if (coin && row?.height && !row.spent) coin.gone = time
    else end(outpoint)
  }
  for (const outpoint of await trulyGone(wallet, missing.map(splitOutpoint))) end(outpoint)
  return over
}

/**
 * Returns the coins that a read of the chain found (`fresh`), without those that the wallet's own payments have spent.
 * Adds recent change and unconfirmed coins that the wallet held and the chain does not list at the moment, if they pass
 * `inScope`.
 */
export function carryPendingChange(
  wallet: MasterWallet,
  held: readonly Coin[],
  fresh: Coin[],
  inScope: (coin: Coin) => boolean,
): Coin[] {
  const found = wallet.leaveOutSpent(fresh)
  const here = wallet.leaveOutSpent(held.filter(inScope))
  const pending = new Map(here.filter((coin) => coin.pendingChange).map((coin) => [outpointOf(coin), coin]))
  const missing = here.filter((coin) => wallet.waiting.get(outpointOf(coin))?.gone !== undefined)
  if (pending.size === 0 && missing.length === 0) return found

  const listed = found.map((coin): Coin => {
    const own = coin.unconfirmed && pending.get(outpointOf(coin))
    return own ? { ...coin, pendingChange: true, createdAt: own.createdAt } : coin
  })
  const kept = new Map(listed.map((coin) => [outpointOf(coin), coin]))
  const young = [...pending.values()].filter(isFreshChange)
  for (const coin of [...young, ...missing]) if (!kept.has(outpointOf(coin))) kept.set(outpointOf(coin), coin)
  return [...kept.values()]
}
