import { keccak_256 } from '@noble/hashes/sha3.js'
import { toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

/** "0x" and 40 hex digits, in whatever letter case. */
export const looksLikeEvmAddress = (text: string): boolean => /^0x[0-9a-fA-F]{40}$/.test(text)

/** The address with the letter case that carries its checksum (EIP-55). */
export function evmChecksum(text: string): string {
  const digits = text.toLowerCase().replace(/^0x/, '')
  if (!/^[0-9a-f]{40}$/.test(digits)) throw new Failure('invalid', 'That is not a 0x address.')
  const hash = toHex(keccak_256(utf8(digits)))
  return `0x${digits.replace(/[a-f]/g, (letter, at: number) => (hash.charAt(at) >= '8' ? letter.toUpperCase() : letter))}`
}

/**
 * Whether the address has both capital and small letters, so that a typo would show. Many apps write only small ones.
 */
export const hasEvmChecksum = (address: string): boolean => /[a-f]/.test(address.slice(2)) && /[A-F]/.test(address)

/** Whether this is an address. If its letter case carries a checksum, that has to be right. */
export function isEvmAddress(value: unknown): value is string {
  if (typeof value !== 'string' || !looksLikeEvmAddress(value)) return false
  return !hasEvmChecksum(value) || value === evmChecksum(value)
}

/** The address of an uncompressed public key. */
export const evmAddressOf = (publicKey: Uint8Array): string =>
  evmChecksum(toHex(keccak_256(publicKey.subarray(1)).subarray(12)))
