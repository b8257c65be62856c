import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { requireIdentityKey } from './session.ts'

/** It goes with the key, which goes with the open wallet. */
const wallets = new WeakMap<Uint8Array, ProtoWallet>()

/** The library's wallet over the identity's key: it signs, seals and opens, and moves no money. */
export function identityWallet(): ProtoWallet {
  const key = requireIdentityKey()
  const wallet = wallets.get(key) ?? new ProtoWallet(new PrivateKey([...key]))
  wallets.set(key, wallet)
  return wallet
}
