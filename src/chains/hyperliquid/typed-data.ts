// Typed data as Ethereum keys sign it (EIP-712), for records without nested ones.
import { keccak_256 } from '@noble/hashes/sha3.js'
import { signRecoverable } from '#chain/keys/curve.ts'
import { type Bytes, fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { looksLikeEvmAddress } from '../keys/evm-address.ts'

interface Field {
  name: string
  type: string
}

type Value = string | number | bigint | boolean
export type Values = Readonly<Record<string, Value>>

export interface TypedRecord {
  name: string
  fields: readonly Field[]
}

export interface TypedSignature {
  r: string
  s: string
  v: number
}

/**
 * Big-endian, with zeros in front: 1 becomes 31 zero bytes and then `01`.
 */
function word(value: bigint): Bytes {
  if (value < 0n || value >= 2n ** 256n) throw new Failure('invalid', 'That number does not fit in a word.')
  return fromHex(value.toString(16).padStart(64, '0'))
}

/**
 * Numbers above 2^53 - 1 are refused, because they may have been rounded before they got here.
 * Such values have to come as a bigint or as text, decimal or with `0x`.
 */
function wholeNumber(value: Value | undefined): bigint {
  const whole =
    typeof value === 'bigint' ||
    Number.isSafeInteger(value) ||
    (typeof value === 'string' && /^(?:\d+|0x[0-9a-f]+)$/i.test(value))
  // `undefined` already fails the three tests above. Naming it again lets the type checker accept
  // the call of `BigInt`.
  if (!whole || value === undefined) throw new Failure('invalid', 'That is not a whole number.')
  return BigInt(value)
}

/** The 32 bytes that stand for a value. For a text, they are its hash. */
export function encodeTypedValue(type: string, value: Value | undefined): Bytes {
  if (type === 'string') return keccak_256(utf8(String(value))) as Bytes
  if (type === 'bool') return word(value ? 1n : 0n)
  if (type !== 'address') return word(wholeNumber(value))
  if (typeof value !== 'string' || !looksLikeEvmAddress(value))
    throw new Failure('invalid', 'That is not a 0x address.')
  // Read as a number, the address loses its upper and lower case, so both spellings give the same
  // word.
  return word(BigInt(value))
}

/**
 * Hashes the type's hash followed by one word for each field, in the order of `fields` and not of
 * `values`. The type's text reads like `Person(string name,address wallet)`, with no space after
 * the comma. Entries of `values` that no field names are ignored.
 */
export function hashStruct({ name, fields }: TypedRecord, values: Values): Bytes {
  const type = `${name}(${fields.map((field) => `${field.type} ${field.name}`).join(',')})`
  return keccak_256(
    joinBytes(keccak_256(utf8(type)), ...fields.map((field) => encodeTypedValue(field.type, values[field.name]))),
  ) as Bytes
}

export const DOMAIN: TypedRecord = {
  name: 'EIP712Domain',
  fields: [
    { name: 'name', type: 'string' },
    { name: 'version', type: 'string' },
    { name: 'chainId', type: 'uint256' },
    { name: 'verifyingContract', type: 'address' },
  ],
}

/** The hash to sign. It covers the domain, the record's type and its values. */
export const typedDigest = (domain: Values, record: TypedRecord, values: Values): Bytes =>
  keccak_256(joinBytes(Uint8Array.of(0x19, 0x01), hashStruct(DOMAIN, domain), hashStruct(record, values))) as Bytes

export function signTyped(privateKey: Uint8Array, digest: Uint8Array): TypedSignature {
  const { signature, recovery } = signRecoverable(privateKey, digest)
  // Going through `BigInt` drops leading zeros: a half that starts with the bytes `00 ab` is
  // written as `0xab…`, so the text can be shorter than 64 digits.
  const number = (half: Uint8Array) => `0x${BigInt(`0x${toHex(half)}`).toString(16)}`
  // The first 32 bytes are `r` and the rest is `s`. Ethereum counts the recovery bit from 27, so 0
  // gives 27 and 1 gives 28.
  return { r: number(signature.subarray(0, 32)), s: number(signature.subarray(32)), v: 27 + recovery }
}
