/*
 * Finds the private key for a coin or an address from its source's key material and path.
 */
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

interface Place {
  sourceId: string
  path: string
}

/** The private key of a coin or an address. */
export function keyAt(
  wallet: MasterWallet,
  { sourceId, path }: Place,
  refusal = 'No key material for that wallet.',
): Bytes {
  const material = wallet.material.get(sourceId)
  // `openWallet` stores no entry for a source without key material.
  if (!material) throw new Failure('not-found', refusal)
  return privateKeyForPath(material, path)
}
