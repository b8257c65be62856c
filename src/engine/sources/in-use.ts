import { isDerived } from '#chain/discovery/address-book.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { DEPOSIT_PATHS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Addresses that hold something, as far as the wallet knows: it lists something there, or the latest known balance is
 * above 0.
 */
export function addressesInUse(wallet: MasterWallet): Set<string> {
  const used = addressesWithAssets(wallet)
  for (const [address, satoshis] of moneyByAddress(wallet)) if (satoshis > 0) used.add(address)
  return used
}

/**
 * Returns the wallets that hold something at an address which their words or private keys alone can't find. Only the
 * wallet file, a backup file and the address book have that address.
 */
export function needingTheirFile(wallet: MasterWallet): Set<string> {
  const hidden = wallet.sources.flatMap(({ keys }) => keys.filter(isHidden))
  if (hidden.length === 0) return new Set()
  const used = addressesInUse(wallet)
  return new Set(hidden.flatMap(({ address, sourceId }) => (used.has(address) ? [sourceId] : [])))
}

/** Keys that apps or payers derived, keys on the user's own paths, and the old form of a phrase's keys. */
const isHidden = (key: KeyEntry): boolean =>
  (isDerived(key) && !DEPOSIT_PATHS.has(key.path)) ||
  key.templateId.startsWith('custom:') ||
  (key.compressed === false && key.path.startsWith('m'))

/**
 * The keys to keep in a list with room for `most`. If there are more, leaves out derived keys, and what they hold may
 * never be found again. Anyone can send tiny sums or worthless pieces to thousands of new derived keys. So up to half
 * of the room goes to the earliest keys with pieces or tokens, and the rest to the keys with the most satoshis.
 */
export function keysWorthKeeping(wallet: MasterWallet, keys: readonly KeyEntry[], most: number): readonly KeyEntry[] {
  if (keys.length <= most) return keys
  const derived = keys.filter(isDerived)
  const room = Math.max(0, most - (keys.length - derived.length))
  const assets = addressesWithAssets(wallet)
  const money = moneyByAddress(wallet)
  const worth = ({ address }: KeyEntry) => money.get(address) ?? 0
  const withAssets = derived.filter(({ address }) => assets.has(address)).slice(0, room / 2)
  const richest = derived.toReversed().sort((a, b) => worth(b) - worth(a))
  const kept = new Set([...new Set([...withAssets, ...richest])].slice(0, room))
  return keys.filter((key) => !isDerived(key) || kept.has(key))
}

/** The addresses that hold pieces, tokens, or money under a shared lock. */
const addressesWithAssets = ({ ordinals, tokens, unknown, sigils, held }: MasterWallet): Set<string> =>
  new Set([
    ...[ordinals, tokens, unknown, sigils].flatMap((list) => list.map(({ address }) => address)),
    ...held.keys(),
  ])

/**
 * The satoshis at each address: the sum of its coins or, if that is larger, a balance that the chain reported. Some
 * coins may not be read yet.
 */
function moneyByAddress({ utxos, coinScans, reported }: MasterWallet): Map<string, number> {
  const money = new Map<string, number>()
  for (const { address, satoshis } of utxos) money.set(address, (money.get(address) ?? 0) + satoshis)
  for (const balances of [coinScans, reported])
    for (const [address, { confirmed, unconfirmed }] of balances)
      money.set(address, Math.max(money.get(address) ?? 0, confirmed + unconfirmed))
  return money
}
