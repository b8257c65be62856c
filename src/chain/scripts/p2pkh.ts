// The plain lock of an address: whoever has the key behind the hash may spend.
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { addressOfHash, hashOfAddress } from '../keys/address.ts'
import { OP } from './opcodes.ts'

const HASH_SIZE = 20
const HEAD = Uint8Array.of(OP.DUP, OP.HASH160, HASH_SIZE)
const TAIL = Uint8Array.of(OP.EQUALVERIFY, OP.CHECKSIG)
export const P2PKH_SIZE = HEAD.length + HASH_SIZE + TAIL.length

export const p2pkhOfHash = (hash: Uint8Array): Bytes => joinBytes(HEAD, hash, TAIL)

/** The key hash in an address; throws if it is not a main-network address. */
export function keyHashOf(address: string): Bytes {
  const hash = hashOfAddress(address)
  if (!hash) throw new Failure('invalid', 'That is not a valid Bitcoin SV address. Check it and try again.')
  return hash
}

/** The lock that pays an address. */
export const p2pkhScript = (address: string): Bytes => p2pkhOfHash(keyHashOf(address))

/** The key hash of the first plain lock in a script, or null. */
export function findP2pkh(script: Uint8Array): Uint8Array | null {
  for (
    let at = script.indexOf(OP.DUP);
    at >= 0 && at + P2PKH_SIZE <= script.length;
    at = script.indexOf(OP.DUP, at + 1)
  ) {
    const hashAt = at + HEAD.length
    const tailAt = hashAt + HASH_SIZE
    if (HEAD.every((byte, i) => script[at + i] === byte) && TAIL.every((byte, i) => script[tailAt + i] === byte))
      return script.subarray(hashAt, tailAt)
  }
  return null
}

/** The key hash of a script that is a plain lock and nothing else, or null. */
export const p2pkhHash = (script: Uint8Array): Uint8Array | null =>
  script.length === P2PKH_SIZE ? findP2pkh(script) : null

/** The address that a script pays; null unless the script is a plain lock and nothing else. */
export function addressOfP2pkh(script: Uint8Array): string | null {
  const hash = p2pkhHash(script)
  return hash && addressOfHash(hash)
}
