// What the wallet's own payments spent: for a while the services still list it, and nobody may choose it again.
import { outpointOf, spendable } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { liesAt } from '../holdings/lists.ts'
import { spentOutpoints } from '../holdings/spend.ts'
import { OUR_PAYS_MS, SPENT_BY_US_MS, SPENT_LATELY_MS, UNSENT_ASKED_MAX } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { mayTurnUp } from './following/after-all.ts'
import { openPayments } from './sending/journal.ts'

/** Satoshis that own payments took from an address in the last hours. */
export function spentAtLately(wallet: MasterWallet, address: string): number {
  const since = now() - SPENT_LATELY_MS
  return (wallet.spentLately.get(address) ?? []).reduce((sum, { sats, at }) => sum + (at > since ? sats : 0), 0)
}

/** Inputs of payments that the chain took within a day. */
export function keptInputs(wallet: MasterWallet): Set<string> {
  const since = now() - OUR_PAYS_MS
  const taken = [...wallet.ourPays.values()].filter((payment) => payment.taken > 0 && payment.at > since)
  return new Set(taken.flatMap(({ inputs }) => inputs))
}

/** Every outpoint that an own payment spent a moment ago, or for good. */
export function spentLatelyOutpoints(wallet: MasterWallet): Set<string> {
  const since = now() - SPENT_BY_US_MS
  const spent = wallet.keptInputs()
  for (const [outpoint, at] of wallet.spentByUs) if (at > since) spent.add(outpoint)
  return spent
}

/** A list as read, without what own payments spent; the same list when there is nothing to leave out. */
export function leaveOutSpent<Item extends { txid: string; vout: number }>(wallet: MasterWallet, list: Item[]): Item[] {
  const spent = wallet.spentLatelyOutpoints()
  return spent.size === 0 ? list : list.filter((item) => !spent.has(outpointOf(item)))
}

/** Token outputs that the wallet made for itself a moment ago: they can be spent before the indexer lists them. */
export function freshCoinOutputs(wallet: MasterWallet, tokenId: string): { outpoint: string; amt: string }[] {
  const since = now() - OUR_PAYS_MS
  const spent = wallet.spentLatelyOutpoints()
  // What a payment of unknown outcome spends counts only where the indexer lists it.
  for (const { tx } of openPayments(wallet)) for (const outpoint of spentOutpoints(tx)) spent.add(outpoint)
  // The app may have been closed before it asked what became of the others.
  for (const { inputs } of wallet.ourPays.values()) for (const outpoint of inputs) spent.add(outpoint)
  return [...wallet.ownCoins]
    .filter(([outpoint, { id, at }]) => id === tokenId && at > since && !spent.has(outpoint))
    .map(([outpoint, { amt }]) => ({ outpoint, amt }))
}

/**
 * The coins of each payment that the user was told never went out. Whoever heard that pays again: with one of them, since a block
 * can then have only one of both, should the first turn up after all.
 */
export function coinsTakenBack(wallet: MasterWallet, coins: readonly Coin[]): ReadonlySet<string>[] {
  const open = mayTurnUp(wallet)
  if (open.length === 0) return []
  const free = spendable(coins, wallet.protectedSet)
  return open
    .slice(-UNSENT_ASKED_MAX)
    .map(({ inputs }) => new Set(inputs))
    .filter((inputs) => free.some(liesAt(inputs)))
}

/** Transactions that brought coins and are in no block yet. */
export function stuckTransactions(wallet: MasterWallet): { txid: string; satoshis: number; outputs: number }[] {
  const stuck = new Map<string, { txid: string; satoshis: number; outputs: number }>()
  for (const { txid, satoshis, unconfirmed } of wallet.utxos) {
    if (!unconfirmed) continue
    const known = stuck.get(txid) ?? { txid, satoshis: 0, outputs: 0 }
    stuck.set(txid, { txid, satoshis: known.satoshis + satoshis, outputs: known.outputs + 1 })
  }
  return [...stuck.values()]
}
