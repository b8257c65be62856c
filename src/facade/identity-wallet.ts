import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import type { Bytes } from '#common/bytes.ts'
import { notingServers } from './app-wallet/permissions/protected-keys.ts'
import { requireIdentityKey } from './session.ts'

/** Wallets by key. The open wallet file holds the keys, so these wallets are forgotten when it is closed. */
const wallets = new WeakMap<Uint8Array, ProtoWallet>()

/** The library's wallet with the identity's key: it signs, seals and opens, and moves no money. */
export const identityWallet = (): ProtoWallet => walletOfKey(requireIdentityKey())

/** The library's wallet with the key of any identity of the user. */
export function walletOfKey(key: Bytes): ProtoWallet {
  const wallet = wallets.get(key) ?? notingServers(new ProtoWallet(new PrivateKey([...key])))
  wallets.set(key, wallet)
  return wallet
}
