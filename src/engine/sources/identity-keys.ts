// The keys that every wallet with an identity holds: the identity address and the deposit addresses below it.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { type KeyMaterial, privateKeyForPath } from '#chain/keys/key-material.ts'
import { IDENTITY_KEY_PATH, IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { deriveAt, templateById } from '#chain/keys/templates.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { DEPOSIT_PATHS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** The template of the app's own wallets. */
export const NATIVE_TEMPLATE = 'bip44-bsv'

/** Gives every wallet with an identity the keys that it lacks; calling this again adds nothing. */
export function ensureIdentityKeys(wallet: MasterWallet): void {
  let changed = false
  for (const source of wallet.sources) {
    const material = wallet.material.get(source.id)
    // Without key material, as for a wallet that only watches, nothing can be derived, so its keys
    // stay as they are.
    if (!material) continue
    const identityAddress = wallet.identityAddressOf(source.id)
    const keys = withIdentityKeys(withFirstKey(source, material), source, material, identityAddress)
    // Both helpers return the very array they were given when they add nothing, so comparing
    // references is enough. A helper that always copied would make each call count as a change and
    // drop the key index.
    if (keys === source.keys) continue
    source.keys = keys
    changed = true
  }
  if (changed) wallet.invalidateKeys()
}

/** Adds the first key of `NATIVE_TEMPLATE` to one of the app's own wallets, if it is missing. */
function withFirstKey(source: WalletSource, { root }: KeyMaterial): KeyEntry[] {
  const template = templateById(NATIVE_TEMPLATE)
  if (source.role !== 'native' || !root || !template) return source.keys
  // Receiving addresses come from the first active template, so this one goes to the front when it
  // is absent.
  if (!source.activeTemplates.includes(NATIVE_TEMPLATE))
    source.activeTemplates = [NATIVE_TEMPLATE, ...source.activeTemplates]
  const path = "m/44'/236'/0'/0/0"
  if (source.keys.some((key) => key.path === path)) return source.keys
  const { address } = deriveAt(root, template, 0, 0)
  return [{ address, path, templateId: NATIVE_TEMPLATE, sourceId: source.id, compressed: true }, ...source.keys]
}

/**
 * Labels or adds the identity key, then fills in the deposit keys whose paths are missing. Without
 * an identity address, neither happens.
 */
function withIdentityKeys(
  keys: KeyEntry[],
  source: WalletSource,
  material: KeyMaterial,
  identityAddress: string | null,
): KeyEntry[] {
  if (!identityAddress) return keys
  const sourceId = source.id
  const added: KeyEntry[] = []

  // Looks by address, not by path, because the same key may already be held under another path.
  // That entry is relabelled in place, so the array stays the same.
  const held = keys.find(({ address }) => address === identityAddress)
  if (!held) {
    const path = identityPathOf(source, material)
    added.push({ address: identityAddress, path, templateId: 'identity', sourceId, compressed: true })
  } else held.templateId = 'identity'

  const paths = new Set(keys.map(({ path }) => path))
  const missing = [...DEPOSIT_PATHS].filter((path) => !paths.has(path))
  if (missing.length > 0) {
    const addresses = new Set(keys.map(({ address }) => address))
    for (const path of missing) {
      const address = addressOf(publicKeyOf(privateKeyForPath(material, path)))
      if (!addresses.has(address)) added.push({ address, path, templateId: 'brc42', sourceId, compressed: true })
    }
  }
  return added.length > 0 ? [...keys, ...added] : keys
}

/**
 * Origin 'quenrix' always gives `IDENTITY_PATH`, as does a phrase with neither setting. Otherwise
 * `identityPath` counts only without an `identityWif`; what remains, such as bare private keys
 * without a root, gets `IDENTITY_KEY_PATH`.
 */
function identityPathOf({ origin, identityPath, identityWif }: WalletSource, { root }: KeyMaterial): string {
  if (origin === 'quenrix' || (!identityPath && !identityWif && root)) return IDENTITY_PATH
  return identityPath && !identityWif ? identityPath : IDENTITY_KEY_PATH
}
