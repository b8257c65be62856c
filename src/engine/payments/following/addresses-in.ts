import { addressOfHash } from '#chain/keys/address.ts'
import { OP } from '#chain/scripts/opcodes.ts'

const HASH_SIZE = 20

/**
 * The addresses whose keys a script asks for, also inside listings, inscriptions and Sigils. Does not find bare public
 * keys.
 */
export function addressesIn(script: Uint8Array): string[] {
  const found: string[] = []
  for (let at = script.indexOf(OP.DUP); at >= 0; at = script.indexOf(OP.DUP, at + 1)) {
    const hashAt = at + 3
    const asksForKey =
      script[at + 1] === OP.HASH160 && script[at + 2] === HASH_SIZE && script[hashAt + HASH_SIZE] === OP.EQUALVERIFY
    if (asksForKey) found.push(addressOfHash(script.subarray(hashAt, hashAt + HASH_SIZE)))
  }
  return found
}
