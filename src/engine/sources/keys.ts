// The private keys of a wallet while it is open.
import { addressOf } from '#chain/keys/address.ts'
import type { HdKey } from '#chain/keys/bip32.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { type KeyMaterial, type KeyMaterialOptions, keyMaterial } from '#chain/keys/key-material.ts'
import { deriveAt, nextIndexFor, templateById } from '#chain/keys/templates.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { NATIVE_TEMPLATE } from './identity-keys.ts'

/** What shapes a wallet's keys besides its secret and passphrase. */
const materialOptions = (source: WalletSource): KeyMaterialOptions => ({
  identityPath: source.identityPath,
  identityWif: source.identityWif,
  extraWifs: source.extraWifs,
})

/** Makes the keys of a wallet, which takes a while for a phrase; null for one that only watches. */
export const makeMaterial = (source: WalletSource): KeyMaterial | null =>
  source.kind === 'watch' ? null : keyMaterial(source.secret, source.kind, source.passphrase, materialOptions(source))

/** Makes a wallet's keys and keeps them while it is open. */
export function loadMaterial(wallet: MasterWallet, source: WalletSource): void {
  const material = makeMaterial(source)
  if (material) wallet.material.set(source.id, material)
}

const identityAddresses = new WeakMap<KeyMaterial, string>()

/** The address of a wallet's identity key; null when it has none. */
export function identityAddressOf(wallet: MasterWallet, sourceId: string): string | null {
  const material = wallet.material.get(sourceId)
  if (!material?.identity) return null
  const known = identityAddresses.get(material)
  if (known) return known
  const address = addressOf(publicKeyOf(material.identity))
  identityAddresses.set(material, address)
  return address
}

/** The keys of all lists, one for each address: the first one found counts. */
export function joinKeys(...lists: readonly (readonly KeyEntry[])[]): KeyEntry[] {
  const keys = new Map<string, KeyEntry>()
  for (const key of lists.flat()) if (!keys.has(key.address)) keys.set(key.address, key)
  return [...keys.values()]
}

/** The template that gives a wallet its receiving addresses. */
export const receivingTemplate = ({ activeTemplates }: Pick<WalletSource, 'activeTemplates'>): string =>
  activeTemplates[0] ?? NATIVE_TEMPLATE

/**
 * Returns the receiving address after the last known one. A lost phone may have given it to somebody who has not paid
 * yet.
 */
export function keyToCome(source: Pick<WalletSource, 'id' | 'activeTemplates' | 'keys'>, root: HdKey): KeyEntry[] {
  const template = templateById(receivingTemplate(source))
  if (!template?.pattern.includes('{i}')) return []
  const [branch = 0] = template.branches
  const { address, path } = deriveAt(root, template, branch, nextIndexFor(source)(template, branch))
  return [{ address, path, templateId: template.id, sourceId: source.id }]
}
