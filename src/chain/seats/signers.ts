// Signs for money that two of three parties have to agree to move: the market's escrow, and the network's pots. The
// three parties to a pot are called its seats.
import { type Bytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { childOfKey, type ProtocolID } from '../keys/brc42.ts'
import { publicKeyOf, signHash } from '../keys/curve.ts'
import type { IdentityWallet } from '../wallet.ts'
import { ESCROW_PROTOCOL } from './escrow-lock.ts'

const ARBITER_PROTOCOL: ProtocolID = [2, 'morvik arbiter']

/** The 32 bytes that an app wants signed, as numbers. */
type Hash = readonly number[]

const isHash = (hash: unknown): hash is Hash =>
  Array.isArray(hash) && hash.length === 32 && hash.every((byte) => Number.isInteger(byte) && byte >= 0 && byte <= 255)

/** The DER signature without the byte that says what the signature covers: the app adds that byte. */
const signed = (key: Bytes, hash: Hash) => ({
  sig: toHex(signHash(key, Uint8Array.from(hash))),
  pub: toHex(publicKeyOf(key)),
})

/** The identity's public key, compressed, hex. */
export const identityPubFor = (wallet: IdentityWallet): string => toHex(publicKeyOf(wallet.identityRootKey()))

/** Signs for an escrow. Anyone who knows `pub` and the key id can work out `escrowPub`. */
export function escrowSignFor(
  wallet: IdentityWallet,
  { hash, keyID }: { hash: Hash; keyID: string },
): { sig: string; pub: string; escrowPub: string } {
  if (!isHash(hash)) throw new Failure('invalid', 'An escrow signature is over one 32-byte hash.')
  if (!/^[0-9a-z:]{8,120}$/i.test(keyID)) throw new Failure('invalid', 'That is not an escrow key id.')
  const { sig, pub } = signed(childOfKey(wallet.identityRootKey(), ESCROW_PROTOCOL, keyID, 'anyone'), hash)
  return { sig, pub: identityPubFor(wallet), escrowPub: pub }
}

/** Signs as one of the network's seats: 0, 1 or 2. */
export function seatSignFor(
  wallet: IdentityWallet,
  { hash, seat }: { hash: Hash; seat: number | string },
): { sig: string; seatPub: string } {
  if (!isHash(hash)) throw new Failure('invalid', 'A seat signs one 32-byte hash.')
  const seatId = String(Number(seat))
  if (!['0', '1', '2'].includes(seatId)) throw new Failure('invalid', 'The seats are #0, #1 and #2.')
  const { sig, pub } = signed(childOfKey(wallet.identityRootKey(), ARBITER_PROTOCOL, seatId, 'self'), hash)
  return { sig, seatPub: pub }
}
