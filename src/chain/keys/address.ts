import { createBase58check } from '@scure/base'
import type { Bytes } from '#common/bytes.ts'
import { hash160, sha256 } from '#common/hashes.ts'

const MAIN_NETWORK = 0

const base58Check = createBase58check(sha256)

export const toBase58Check = (bytes: Uint8Array): string => base58Check.encode(bytes)

/** The payload of a Base58Check text, its version byte first; null when the checksum or a letter is wrong. */
export function fromBase58Check(text: string): Bytes | null {
  try {
    return base58Check.decode(text) as Bytes
  } catch {
    return null
  }
}

/** The address for the hash of a public key. */
export function addressOfHash(hash: Uint8Array, version = MAIN_NETWORK): string {
  const payload = new Uint8Array(21)
  payload[0] = version
  payload.set(hash, 1)
  return toBase58Check(payload)
}

export const addressOf = (publicKey: Uint8Array): string => addressOfHash(hash160(publicKey))

/** The 20-byte hash in a main-network address; null for any other text. */
export function hashOfAddress(address: string): Bytes | null {
  const payload = fromBase58Check(address)
  return payload?.length === 21 && payload[0] === MAIN_NETWORK ? payload.slice(1) : null
}
