// Keys that an app or a payer derives from the user's identity. No search of the phrase finds them, so the wallet must
// remember them.
import { addressOf } from '#chain/keys/address.ts'
import type { Counterparty, ProtocolID } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { encodeBrc42Path } from '#chain/keys/key-paths.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { DEPOSIT_PATHS, DERIVED_KEYS_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { addressesInUse } from '../in-use.ts'

/**
 * How long to wait before new keys are added to the address book. Pages derive many at a time, and one update is enough
 * for all of them.
 */
const DERIVED_BOOK_MS = 1_000

/**
 * Watches the address of a key that was derived for an app. Returns false if nothing was added: the key was known,
 * there is no room for it, or the user has no identity.
 */
export function rememberDerivedKey(
  wallet: MasterWallet,
  protocolID: ProtocolID,
  keyID: string,
  counterparty: Counterparty,
): boolean {
  const source = wallet.identitySource()
  const material = source && wallet.material.get(source.id)
  if (!source || !material?.identity) return false
  const path = encodeBrc42Path(protocolID, keyID, counterparty)
  if (source.keys.some((key) => key.path === path)) return false

  const address = addressOf(publicKeyOf(privateKeyForPath(material, path)))
  const derived = source.keys.filter(({ templateId }) => templateId === 'brc42')
  const isFull = derived.length >= DERIVED_KEYS_MAX
  const given = isFull ? oldestUnused(wallet, derived) : undefined
  if (isFull && !given) return false
  const key: KeyEntry = { address, path, templateId: 'brc42', sourceId: source.id, compressed: true }
  source.keys = [...source.keys.filter((one) => one !== given), key]
  // Update the address book sooner than for other keys: this one may be paid at once, and another phone can't find it
  // in any other way.
  wallet.bookSoon(DERIVED_BOOK_MS)
  wallet.invalidateKeys()
  return true
}

/**
 * Returns the first key that can be dropped to make room for a new one. Web pages derive keys without asking, and must
 * not make the wallet drop a key that was ever paid.
 */
function oldestUnused(wallet: MasterWallet, keys: readonly KeyEntry[]): KeyEntry | undefined {
  const used = addressesInUse(wallet)
  for (const lists of [wallet.spentLately, wallet.touched, wallet.oddTouch, wallet.coinScans])
    for (const address of lists.keys()) used.add(address)
  for (const [address, { rows }] of wallet.actAddrs) if (rows.size > 0) used.add(address)
  return keys.find(({ path, address }) => !DEPOSIT_PATHS.has(path) && !used.has(address))
}
