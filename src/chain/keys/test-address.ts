// The same key has one address on the main network and another on the test network.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { addressOfHash, fromBase58Check, hashOfAddress } from './address.ts'

const TEST_NETWORK = 111

export function testAddressOf(address: string): string {
  const hash = hashOfAddress(address)
  if (!hash) throw new Failure('invalid', 'That is not a main network address.')
  return addressOfHash(hash, TEST_NETWORK)
}

/** The key hash in a test-network address, or null. */
export function testAddressHash(text: string): Bytes | null {
  const payload = fromBase58Check(text)
  return payload?.length === 21 && payload[0] === TEST_NETWORK ? payload.slice(1) : null
}
