import { PrivateKey, type ProtoWallet } from '@bsv/sdk'
import type { Bytes } from '#common/bytes.ts'
import { SealingProtoWallet } from './app-wallet/keys/sealing.ts'
import { notingServers } from './app-wallet/permissions/protected-keys.ts'
import { requireIdentityKey } from './session.ts'

/** The library's wallets by identity key. They are forgotten together with their keys, when the wallet is locked. */
const wallets = new WeakMap<Uint8Array, ProtoWallet>()

/** The library's wallet with the identity's key: it signs, encrypts and decrypts, and moves no money. */
export const identityWallet = (): ProtoWallet => walletOfKey(requireIdentityKey())

/** The library's wallet with the key of any identity of the user. */
export function walletOfKey(key: Bytes): ProtoWallet {
  const wallet = wallets.get(key) ?? notingServers(new SealingProtoWallet(new PrivateKey([...key])))
  wallets.set(key, wallet)
  return wallet
}
