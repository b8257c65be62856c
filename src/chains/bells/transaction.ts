// Segwit transactions that spend P2WPKH coins of one key (BIP-143, BIP-144).
import { signHash } from '#chain/keys/curve.ts'
import { type Bytes, fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160, hash256 } from '#common/hashes.ts'
import type { BellsKey } from '../keys/chain-keys.ts'
import type { BellsCoin } from './api.ts'

interface SegwitInput extends BellsCoin {
  sequence: number
}

export interface SegwitOutput {
  script: Uint8Array
  value: bigint
}

interface SegwitTransaction {
  version: number
  inputs: readonly SegwitInput[]
  outputs: readonly SegwitOutput[]
  lockTime: number
}

export interface SignedBells {
  bytes: Bytes
  txid: string
}

const SIGHASH_ALL = 1

/** A number in little-endian bytes. */
function little(value: number | bigint, length: 2 | 4 | 8): Bytes {
  const bytes = new Uint8Array(8)
  new DataView(bytes.buffer).setBigUint64(0, BigInt(value), true)
  return bytes.slice(0, length)
}

export function compactSize(value: number): Bytes {
  if (value < 0xfd) return Uint8Array.of(value)
  return value <= 0xffff
    ? joinBytes(Uint8Array.of(0xfd), little(value, 2))
    : joinBytes(Uint8Array.of(0xfe), little(value, 4))
}

const withSize = (bytes: Uint8Array): Bytes => joinBytes(compactSize(bytes.length), bytes)
const outpoint = ({ txid, vout }: SegwitInput): Bytes => joinBytes(fromHex(txid).reverse(), little(vout, 4))
const outputBytes = ({ value, script }: SegwitOutput): Bytes => joinBytes(little(value, 8), withSize(script))

/** Returns the hash that each input's signature covers. What all inputs have in common is hashed only once. */
export function segwitHashes(tx: SegwitTransaction, publicKey: Uint8Array): Bytes[] {
  const { version, inputs, outputs, lockTime } = tx
  const start = joinBytes(
    little(version, 4),
    hash256(joinBytes(...inputs.map(outpoint))),
    hash256(joinBytes(...inputs.map(({ sequence }) => little(sequence, 4)))),
  )
  const scriptCode = joinBytes(fromHex('1976a914'), hash160(publicKey), fromHex('88ac'))
  const end = joinBytes(hash256(joinBytes(...outputs.map(outputBytes))), little(lockTime, 4), little(SIGHASH_ALL, 4))
  return inputs.map((input) =>
    hash256(joinBytes(start, outpoint(input), scriptCode, little(input.value, 8), little(input.sequence, 4), end)),
  )
}

/**
 * A lock time made from the values of all coins, and from the private key so that nobody else can work it out. A single
 * coin needs none, and gets 0. Miners ignore the lock time, since the inputs are final.
 *
 * Without the lock time, signatures from two tries would fit into one transaction. Each signature covers only the value
 * of its own coin, so an explorer could lie about a different coin at each try and then combine the honest signatures.
 * The miners would get the difference.
 */
function lockTimeFor(privateKey: Uint8Array, coins: readonly BellsCoin[]): number {
  if (coins.length === 1) return 0
  const hash = hash256(joinBytes(privateKey, ...coins.map(({ value }) => little(value, 8))))
  return new DataView(hash.buffer, hash.byteOffset).getUint32(0)
}

/** Signs a transaction that pays the outputs from the coins. Whatever is left over is the fee. */
export function signBellsTransaction(
  { privateKey, publicKey }: BellsKey,
  coins: readonly BellsCoin[],
  outputs: readonly SegwitOutput[],
): SignedBells {
  if (!coins.length || !outputs.length)
    throw new Failure('invalid', 'A transaction needs coins and somewhere to send them.')
  const inputs = coins.map((coin) => ({ ...coin, sequence: 0xffff_ffff }))
  const tx: SegwitTransaction = { version: 2, inputs, outputs, lockTime: lockTimeFor(privateKey, coins) }
  const witnesses = segwitHashes(tx, publicKey).map((hash) =>
    joinBytes(
      Uint8Array.of(2),
      withSize(joinBytes(signHash(privateKey, hash), Uint8Array.of(SIGHASH_ALL))),
      withSize(publicKey),
    ),
  )
  const version = little(tx.version, 4)
  const body = joinBytes(
    compactSize(inputs.length),
    ...inputs.map((input) => joinBytes(outpoint(input), Uint8Array.of(0), little(input.sequence, 4))),
    compactSize(outputs.length),
    ...outputs.map(outputBytes),
  )
  const lockTime = little(tx.lockTime, 4)
  return {
    bytes: joinBytes(version, Uint8Array.of(0, 1), body, ...witnesses, lockTime),
    txid: toHex(hash256(joinBytes(version, body, lockTime)).reverse()),
  }
}
