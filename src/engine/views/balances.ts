// The balance of each wallet, including new money whose coins are still being read.
import { spendable } from '#chain/payments/spendable.ts'
import type { Coin, SourceBalance } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { Balance } from '../records.ts'
import { needingTheirFile } from '../sources/in-use.ts'

/** One balance for each wallet, in the order of the wallets. */
export function balances(wallet: MasterWallet): SourceBalance[] {
  const all = sumBySource(wallet.utxos)
  const unconfirmed = sumBySource(wallet.utxos.filter((coin) => coin.unconfirmed))
  const free = sumBySource(spendable(wallet.utxos, wallet.protectedSet))
  const reading = wallet.readingBySource()
  const pieces = countBySource(wallet.ordinals)
  const sigils = countBySource(wallet.sigils)
  const unknown = countBySource(wallet.unknown)
  const needing = needingTheirFile(wallet)

  return wallet.sources.map(({ id, label, kind, keys }) => {
    const held = all.get(id) ?? 0
    const pending = unconfirmed.get(id) ?? 0
    const spendable = free.get(id) ?? 0
    const seen = reading.get(id) ?? { confirmed: 0, unconfirmed: 0 }
    const extra = seen.confirmed + seen.unconfirmed
    return {
      sourceId: id,
      label,
      kind,
      confirmed: held - pending + seen.confirmed,
      unconfirmed: pending + seen.unconfirmed,
      spendable,
      inAssets: held - spendable,
      addressCount: keys.length,
      ordinalCount: pieces.get(id) ?? 0,
      sigilCount: sigils.get(id) ?? 0,
      unknownCount: unknown.get(id) ?? 0,
      hasMore: keys.some(({ address }) => wallet.truncated.has(address)),
      mismatched: keys.some(({ address }) => wallet.mismatched.has(address)),
      ...(extra > 0 && { reading: extra }),
      ...(needing.has(id) && { needsFile: true as const }),
    }
  })
}

const sumBySource = (coins: readonly Coin[]): Map<string, number> => sumBy(coins, 'sourceId')
export const sumByAddress = (coins: readonly Coin[]): Map<string, number> => sumBy(coins, 'address')

function sumBy(coins: readonly Coin[], field: 'sourceId' | 'address'): Map<string, number> {
  const sums = new Map<string, number>()
  for (const coin of coins) sums.set(coin[field], (sums.get(coin[field]) ?? 0) + coin.satoshis)
  return sums
}

const counts = new WeakMap<readonly object[], Map<string, number>>()

/** Counts each list only once: lists are replaced when they change. */
function countBySource(list: readonly { sourceId: string }[]): Map<string, number> {
  const known = counts.get(list)
  if (known) return known
  const count = new Map<string, number>()
  for (const { sourceId } of list) count.set(sourceId, (count.get(sourceId) ?? 0) + 1)
  counts.set(list, count)
  return count
}

/** For each wallet, the new money that the chain has reported and whose coins are still being read. */
export function readingBySource(wallet: MasterWallet): Map<string, Balance> {
  const seen = new Map<string, Balance>()
  if (wallet.reading.size === 0) return seen
  const loaded = sumByAddress(wallet.utxos)
  for (const address of wallet.reading.keys()) {
    const surplus = wallet.readingExtra(address, loaded)
    const key = wallet.lookupKey(address)
    if (surplus === 0 || !key) continue
    const pending = Math.min(surplus, Math.max(0, wallet.reported.get(address)?.unconfirmed ?? 0))
    const { confirmed, unconfirmed } = seen.get(key.sourceId) ?? { confirmed: 0, unconfirmed: 0 }
    seen.set(key.sourceId, { confirmed: confirmed + surplus - pending, unconfirmed: unconfirmed + pending })
  }
  return seen
}

/**
 * Returns the new satoshis at an address whose coins are still being read. `loaded` has the satoshis that the wallet
 * already lists, by address.
 */
export function readingExtra(wallet: MasterWallet, address: string, loaded?: ReadonlyMap<string, number>): number {
  const read = wallet.reading.get(address)
  if (!read) return 0
  const held = (loaded ?? sumByAddress(wallet.utxos)).get(address) ?? 0
  // Count only what is still missing: coins may have been read or spent after the chain reported this balance.
  return Math.max(0, Math.min(read.toCome, read.reported - held))
}

/** How many satoshis the chain last reported for an address; null if the latest pass got no balance for it. */
export function owedAt(wallet: MasterWallet, address: string): number | null {
  const balance = wallet.reported.get(address)
  return balance ? balance.confirmed + balance.unconfirmed : null
}
