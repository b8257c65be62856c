import { addressOf, addressOfHash } from '#chain/keys/address.ts'
import { bareKeyIn } from '#chain/scripts/bare-key.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'

const HASH_SIZE = 20

/** The address that holds a plain coin, also if the coin is locked to the bare public key. Null for any other lock. */
export function addressOfCoin(script: Uint8Array): string | null {
  const key = bareKeyIn(script)
  return key ? addressOf(key) : addressOfP2pkh(script)
}

/** The addresses of all plain locks in a script, also of those inside listings, inscriptions and Sigils. */
export function addressesIn(script: Uint8Array): string[] {
  const key = bareKeyIn(script)
  if (key) return [addressOf(key)]
  const found: string[] = []
  for (let at = script.indexOf(OP.DUP); at >= 0; at = script.indexOf(OP.DUP, at + 1)) {
    const hashAt = at + 3
    const asksForKey =
      script[at + 1] === OP.HASH160 && script[at + 2] === HASH_SIZE && script[hashAt + HASH_SIZE] === OP.EQUALVERIFY
    if (asksForKey) found.push(addressOfHash(script.subarray(hashAt, hashAt + HASH_SIZE)))
  }
  return found
}
