// Finds the key that owns something, and signs with it. A Sigil names its owner by the hash of a public key, other
// things by an address.
import { addressOfHash, hashOfAddress } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { signMessage } from '#chain/keys/signed-message.ts'
import { type Bytes, fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, SigilAsset } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

export interface KeyHolder {
  key: Bytes
  compressed: boolean
  sourceId: string
  path: string
}

/** The entry for the key with this hash, in all wallets or only in some. Wallets that only watch count, too. */
export function ownerEntry(
  wallet: MasterWallet,
  ownerHash: string,
  sourceIds?: readonly string[],
): KeyEntry | undefined {
  if (!/^[0-9a-f]{40}$/i.test(ownerHash)) return undefined
  const address = addressOfHash(fromHex(ownerHash))
  if (!sourceIds) return wallet.lookupKey(address)
  return wallet.sources
    .filter(({ id }) => sourceIds.includes(id))
    .flatMap(({ keys }) => keys)
    .find((key) => key.address === address)
}

/** The key whose public key has this hash, in all wallets or only in some; null if none holds it. */
export function holderOf(wallet: MasterWallet, ownerHash: string, sourceIds?: readonly string[]): KeyHolder | null {
  const entry = ownerEntry(wallet, ownerHash, sourceIds)
  const material = entry && wallet.material.get(entry.sourceId)
  if (!material) return null
  const { path, sourceId, compressed } = entry
  return { key: privateKeyForPath(material, path), compressed: compressed !== false, sourceId, path }
}

/** The Sigils of some wallets, or all. */
export const heldSigils = ({ sigils }: MasterWallet, sourceIds?: readonly string[]): SigilAsset[] =>
  sourceIds ? sigils.filter(({ sourceId }) => sourceIds.includes(sourceId)) : sigils

export const holdsKeyFor = (wallet: MasterWallet, ownerHash: string): boolean => wallet.holderOf(ownerHash) !== null

/**
 * The owner's public key in hex, compressed or not, just as it was hashed. Returns null if the wallet does not hold the
 * key.
 */
export function sigilOwnerPublicKey(wallet: MasterWallet, ownerHash: string): string | null {
  const holder = wallet.holderOf(ownerHash)
  return holder && toHex(publicKeyOf(holder.key, holder.compressed))
}

export function signMessageAsSigilOwner(wallet: MasterWallet, ownerHash: string, message: string): string {
  const holder = wallet.holderOf(ownerHash)
  if (!holder) throw new Failure('not-found', 'This wallet does not hold the key that held it.')
  if (!holder.compressed)
    throw new Failure(
      'invalid',
      'That key is an old uncompressed one, and Twetch checks signatures by compressed keys.',
    )
  return signMessage(holder.key, message)
}

/** Proves to a site that the wallet holds an address; null when it does not. */
export function proveAddress(wallet: MasterWallet, address: string, site: string, time: number): string | null {
  const hash = hashOfAddress(address)
  const holder = hash && wallet.holderOf(toHex(hash))
  if (!holder) return null
  const at = Number.isFinite(time) ? Math.floor(time) : 0
  return signMessage(holder.key, `morvik-link-proof|${site}|${address}|${at}`, holder.compressed)
}
