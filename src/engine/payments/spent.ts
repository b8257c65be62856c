// Outputs that the wallet's own payments have spent. Services still list them for a while, but no payment may choose
// them again.
import type { Transaction } from '@bsv/sdk'
import { outpointOf, spendable } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { liesAt } from '../holdings/lists.ts'
import { spentOutpoints } from '../holdings/spend.ts'
import { OUR_PAYS_MS, SPENT_BY_US_MS, SPENT_LATELY_MS, UNSENT_ASKED_MAX } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openUnsent } from './following/after-all.ts'
import { openPayments } from './sending/journal.ts'

/** How many satoshis the wallet's own payments took from an address in the last few hours. */
export function spentAtLately(wallet: MasterWallet, address: string): number {
  const since = now() - SPENT_LATELY_MS
  return (wallet.spentLately.get(address) ?? []).reduce((sum, { sats, at }) => sum + (at > since ? sats : 0), 0)
}

/** The inputs of the payments that the wallet made in the last day and that the chain has taken. */
export function keptInputs(wallet: MasterWallet): Set<string> {
  const since = now() - OUR_PAYS_MS
  const taken = [...wallet.ourPays.values()].filter((payment) => payment.taken > 0 && payment.at > since)
  return new Set(taken.flatMap(({ inputs }) => inputs))
}

/**
 * The outpoints that the wallet's own payments spent in the last half hour, or in the last day if the chain has taken
 * the payment.
 */
export function spentLatelyOutpoints(wallet: MasterWallet): Set<string> {
  const since = now() - SPENT_BY_US_MS
  const spent = wallet.keptInputs()
  for (const [outpoint, at] of wallet.spentByUs) if (at > since) spent.add(outpoint)
  return spent
}

/**
 * Whether the wallet has spent a payment's coins on something else since. Then the payment is not sent again: the miners
 * would refuse it.
 */
export function isOverruled(wallet: MasterWallet, tx: Transaction): boolean {
  if (wallet.ourPays.has(tx.id('hex'))) return false
  const spent = wallet.spentLatelyOutpoints()
  return spentOutpoints(tx).some((outpoint) => spent.has(outpoint))
}

/**
 * Returns a list without what the wallet's own payments have spent. If they spent nothing lately, it is the very same
 * list.
 */
export function leaveOutSpent<Item extends { txid: string; vout: number }>(wallet: MasterWallet, list: Item[]): Item[] {
  const spent = wallet.spentLatelyOutpoints()
  return spent.size === 0 ? list : list.filter((item) => !spent.has(outpointOf(item)))
}

/** Token outputs that the wallet's payments made in the last day. They can be spent before the indexer lists them. */
export function freshCoinOutputs(wallet: MasterWallet, tokenId: string): { outpoint: string; amt: string }[] {
  const since = now() - OUR_PAYS_MS
  const spent = wallet.spentLatelyOutpoints()
  // Leave out the tokens that a payment of unknown outcome spends. They only count if the indexer lists them.
  for (const { tx } of openPayments(wallet)) for (const outpoint of spentOutpoints(tx)) spent.add(outpoint)
  // Leave out the tokens that followed payments spend, too: the app may have been closed before it asked what became of
  // these payments.
  for (const { inputs } of wallet.ourPays.values()) for (const outpoint of inputs) spent.add(outpoint)
  return [...wallet.ownCoins]
    .filter(([outpoint, { id, at }]) => id === tokenId && at > since && !spent.has(outpoint))
    .map(([outpoint, { amt }]) => ({ outpoint, amt }))
}

/**
 * For each of the newest payments that were given up but may still go out, the coins that it spent, if any of them can
 * pay now. The next payment must spend one coin of each set, so that none of these payments can get into a block as
 * well.
 */
export function coinsOfUnsent(wallet: MasterWallet, coins: readonly Coin[]): ReadonlySet<string>[] {
  const open = openUnsent(wallet)
  if (open.length === 0) return []
  const free = spendable(coins, wallet.protectedSet)
  return open
    .slice(-UNSENT_ASKED_MAX)
    .map(({ inputs }) => new Set(inputs))
    .filter((inputs) => free.some(liesAt(inputs)))
}
