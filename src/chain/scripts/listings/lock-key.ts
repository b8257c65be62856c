// The key with which an identity takes back its listings. It is the same for all of them.
import type { Bytes } from '#common/bytes.ts'
import { addressOf } from '../../keys/address.ts'
import { childOfKey, type ProtocolID } from '../../keys/brc42.ts'
import { publicKeyOf } from '../../keys/curve.ts'
import type { IdentityWallet } from '../../wallet.ts'

const LOCK_PROTOCOL: ProtocolID = [0, 'morvik lock']
const LOCK_KEY_ID = '1'

/** Throws when the wallet has no identity. */
export const lockKeyOf = (wallet: IdentityWallet): Bytes =>
  childOfKey(wallet.identityRootKey(), LOCK_PROTOCOL, LOCK_KEY_ID, 'self')

/** The address that takes a listing back, and the one that receives the price. */
export const lockAddressFor = (wallet: IdentityWallet): { cancel: string; seller: string } => ({
  cancel: addressOf(publicKeyOf(lockKeyOf(wallet))),
  seller: addressOf(publicKeyOf(wallet.identityRootKey())),
})
