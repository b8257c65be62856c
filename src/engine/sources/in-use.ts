import { isDerived } from '#chain/discovery/address-book.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { DEPOSIT_PATHS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Addresses that hold something, as far as the wallet knows: it lists something there, or the latest known balance is
 * above 0.
 */
export function addressesInUse(wallet: MasterWallet): Set<string> {
  const lists = [wallet.utxos, wallet.ordinals, wallet.tokens, wallet.unknown, wallet.sigils]
  const used = new Set([...lists.flatMap((list) => list.map(({ address }) => address)), ...wallet.held.keys()])
  for (const balances of [wallet.coinScans, wallet.reported])
    for (const [address, { confirmed, unconfirmed }] of balances) if (confirmed + unconfirmed > 0) used.add(address)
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
 * The keys to keep in a list with room for `most`. Leaves out the derived keys with the fewest satoshis. Anyone can pay
 * tiny sums to thousands of new derived keys, and money at a key that is left out may never be found again.
 */
export function keysWorthKeeping(
  { utxos }: MasterWallet,
  keys: readonly KeyEntry[],
  most: number,
): readonly KeyEntry[] {
  if (keys.length <= most) return keys
  const held = new Map<string, number>()
  for (const { address, satoshis } of utxos) held.set(address, (held.get(address) ?? 0) + satoshis)
  const worth = ({ address }: KeyEntry) => held.get(address) ?? 0
  const poorest = keys.filter(isDerived).sort((a, b) => worth(a) - worth(b))
  const left = new Set(poorest.slice(0, keys.length - most))
  return keys.filter((key) => !left.has(key))
}
