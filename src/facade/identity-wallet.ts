import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { notingServers } from './app-wallet/permissions/protected-keys.ts'
import { requireIdentityKey } from './session.ts'

/** It goes with the key, which goes with the open wallet. */
const wallets = new WeakMap<Uint8Array, ProtoWallet>()

/** The library's wallet over the identity's key: it signs, seals and opens, and moves no money. */
export function identityWallet(): ProtoWallet {
  const key = requireIdentityKey()
  const wallet = wallets.get(key) ?? notingServers(new ProtoWallet(new PrivateKey([...key])))
  wallets.set(key, wallet)
  return wallet
}
