// Unconfirmed coins, whose place in the explorer's lists changes from one read to the next.
import { outpointOf } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { MEMPOOL_HOLD_MS, PENDING_CHANGE_MS, WAITING_ASK_MAX, WAITING_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** What the explorer listed at an address that was read whole. */
export interface ListedCoins {
  seen: ReadonlySet<string>
  /** Those of them that a waiting transaction spends. */
  spent: ReadonlySet<string>
}

/**
 * Watches the unconfirmed coins that a read pass has seen, and gives the outpoints that it must no longer carry: spent
 * ones, and those that the chain has lost. `funded` are the addresses that hold anything at all.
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
  for (const [outpoint, coin] of waiting) {
    const list = lists.get(coin.address)
    if (!wallet.lookupKey(coin.address)) waiting.delete(outpoint)
    else if (!read.has(coin.address)) continue
    else if (list?.spent.has(outpoint) || spentByUs.has(outpoint)) end(outpoint)
    else if (!list?.seen.has(outpoint)) {
      if (coin.gone === undefined && (list || !funded.has(coin.address))) {
        coin.gone = time
        missing.push(outpoint)
      }
      if (coin.gone !== undefined && time - coin.gone > MEMPOOL_HOLD_MS) end(outpoint)
    }
  }
  for (const outpoint of waiting.keys()) {
    if (waiting.size <= WAITING_MAX) break
    waiting.delete(outpoint)
  }
  for (const outpoint of await lostAmong(wallet, missing)) end(outpoint)
  return over
}

/** Those that the chain says are spent, or whose transaction it does not know. */
async function lostAmong({ woc, ourPays }: MasterWallet, missing: readonly string[]): Promise<string[]> {
  const known = new Map<string, Promise<boolean | null>>()
  const isLost = async (outpoint: string): Promise<boolean> => {
    const [txid = '', vout] = outpoint.split('_')
    // Whether the wallet's own payments went out is followed elsewhere; their change may have been spent by another phone.
    const asked = known.get(txid) ?? (ourPays.has(txid) ? Promise.resolve(null) : woc.txKnown(txid, 'later'))
    known.set(txid, asked)
    const spend = woc.spentBy(txid, Number(vout), 'later').catch(() => null)
    return (await asked) === false || (await spend) !== null
  }
  const asked = missing.slice(0, WAITING_ASK_MAX)
  const lost = await Promise.all(asked.map(isLost))
  return asked.filter((_, index) => lost[index])
}

/**
 * The coins to hold after a read: those it found, without what own payments spent, and with own change and waiting coins
 * that the chain does not list at the moment. `inScope` says which of the held coins the read was about.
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
  const young = [...pending.values()].filter(({ createdAt = 0 }) => now() - createdAt <= PENDING_CHANGE_MS)
  for (const coin of [...young, ...missing]) if (!kept.has(outpointOf(coin))) kept.set(outpointOf(coin), coin)
  return [...kept.values()]
}
