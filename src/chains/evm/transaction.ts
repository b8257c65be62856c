// Transactions of type 2 (EIP-1559).
import { keccak_256 } from '@noble/hashes/sha3.js'
import { signRecoverable } from '#chain/keys/curve.ts'
import { type Bytes, fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { isEvmAddress } from '../keys/evm-address.ts'
import { numberBytes, type RlpItem, rlp } from './rlp.ts'

interface EvmTransaction {
  chainId: bigint
  nonce: bigint
  maxPriorityFeePerGas: bigint
  maxFeePerGas: bigint
  gas: bigint
  to: string
  value: bigint
  data: Uint8Array
}

export interface SignedEvm {
  /** The signed transaction, as 0x hex. */
  raw: string
  /** The transaction's id. */
  hash: string
}

/**
 * The type byte stands before the list, not in it. It is part of what is signed and of what is
 * sent.
 */
const typed = (fields: RlpItem): Bytes => joinBytes(Uint8Array.of(2), rlp(fields))

export function signEvmTransaction(privateKey: Uint8Array, tx: EvmTransaction): SignedEvm {
  // Checked before the hex is cut and signed, since a signature would cover a wrong receiver just
  // as well.
  if (!isEvmAddress(tx.to)) throw new Failure('invalid', 'That is not a 0x address.')
  // The order is fixed by EIP-1559, as the fields carry no names. The empty list at the end is the
  // access list.
  const numbers = [tx.chainId, tx.nonce, tx.maxPriorityFeePerGas, tx.maxFeePerGas, tx.gas].map(numberBytes)
  return signFields(privateKey, [...numbers, fromHex(tx.to.slice(2)), numberBytes(tx.value), tx.data, []])
}

/** Signs the nine fields of a transaction. */
export function signFields(privateKey: Uint8Array, fields: readonly RlpItem[]): SignedEvm {
  const { signature, recovery } = signRecoverable(privateKey, keccak_256(typed(fields)))
  // RLP numbers have no leading zeros, so a half that starts with a zero byte is written in 31
  // bytes or fewer.
  const number = (half: Uint8Array) => numberBytes(BigInt(`0x${toHex(half)}`))
  const r = number(signature.subarray(0, 32))
  const s = number(signature.subarray(32))
  const raw = typed([...fields, numberBytes(BigInt(recovery)), r, s])
  // The id covers the signature too, so it differs from the hash that was signed.
  return { raw: `0x${toHex(raw)}`, hash: `0x${toHex(keccak_256(raw))}` }
}
