// Who the wallet is to others, and what it signs as that identity.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signerOf, signRecord as signWith } from '#chain/scripts/signed-record.ts'
import { toHex } from '#common/bytes.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { requireWallet } from '../session.ts'

/** The identity's public key, and the address that it is known by. */
export async function identityAddress(): Promise<{ pub: string; address: string }> {
  const publicKey = publicKeyOf(requireWallet().identityRootKey())
  return { pub: toHex(publicKey), address: addressOf(publicKey) }
}

export const signRecord = async <T extends { p: string }>(record: T): Promise<SignedRecord & T> =>
  signWith(signerOf(requireWallet().identityRootKey()), record)
