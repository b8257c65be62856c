// Saito's transactions: what their signature covers, and how they travel.
import { blake3 } from '@noble/hashes/blake3.js'
import { signCompact, verifyCompact } from '#chain/keys/curve.ts'
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { SaitoKey } from '../keys/chain-keys.ts'
import type { Slip } from './snapshot.ts'

export interface SaitoTransaction {
  /** Milliseconds since the epoch. */
  timestamp: number
  signature: Uint8Array
  from: readonly Slip[]
  to: readonly Slip[]
  data: Uint8Array
}

/** A step on the transaction's way from one node to the next, signed by the one that handed it over. */
interface Hop {
  from: Uint8Array
  to: Uint8Array
  signature: Uint8Array
}

const PAYMENT = 0
const MOST_SLIPS = 255

/** A number in big-endian bytes. */
function big(value: number | bigint, length: 1 | 4 | 8): Bytes {
  const bytes = new Uint8Array(8)
  new DataView(bytes.buffer).setBigUint64(0, BigInt(value))
  return bytes.slice(8 - length)
}

const signedSlip = ({ publicKey, amount, slipIndex, slipType }: Slip): Bytes =>
  joinBytes(publicKey, big(amount, 8), Uint8Array.of(slipIndex, slipType))

const wholeSlip = ({ publicKey, amount, blockId, txOrdinal, slipIndex, slipType }: Slip): Bytes =>
  joinBytes(publicKey, big(amount, 8), big(blockId, 8), big(txOrdinal, 8), Uint8Array.of(slipIndex, slipType))

/** The bytes that the signature covers. */
export const txForSignature = ({ timestamp, from, to, data }: SaitoTransaction): Bytes =>
  joinBytes(big(timestamp, 8), ...from.map(signedSlip), ...to.map(signedSlip), big(0, 4), big(PAYMENT, 4), data)

/** The form in which nodes pass a transaction on. */
export function txForNet({ timestamp, signature, from, to, data }: SaitoTransaction, path: readonly Hop[]): Bytes {
  if (from.length > MOST_SLIPS || to.length > MOST_SLIPS)
    throw new Failure('invalid', 'A Saito transaction has at most 255 inputs and 255 outputs.')
  return joinBytes(
    ...[from, to, data, path].map(({ length }) => big(length, 4)),
    signature,
    big(timestamp, 8),
    big(0, 4),
    big(PAYMENT, 1),
    ...from.map(wholeSlip),
    ...to.map(wholeSlip),
    data,
    ...path.map((hop) => joinBytes(hop.from, hop.to, hop.signature)),
  )
}

export const signSaito = (secret: Uint8Array, message: Uint8Array): Bytes => signCompact(secret, blake3(message))

export const verifySaito = (publicKey: Uint8Array, message: Uint8Array, signature: Uint8Array): boolean =>
  verifyCompact(publicKey, blake3(message), signature)

/** Numbers the transaction's outputs and signs it. */
export function signSaitoTransaction(secret: Uint8Array, unsigned: SaitoTransaction): SaitoTransaction {
  const tx = { ...unsigned, to: unsigned.to.map((slip, slipIndex) => ({ ...slip, slipIndex })) }
  return { ...tx, signature: signSaito(secret, txForSignature(tx)) }
}

/** The first step on the transaction's way: from this wallet to the node that gets it first. */
export const firstHop = ({ publicKey, secret }: SaitoKey, node: Uint8Array, { signature }: SaitoTransaction): Hop => ({
  from: publicKey,
  to: node,
  signature: signSaito(secret, joinBytes(signature, node)),
})
