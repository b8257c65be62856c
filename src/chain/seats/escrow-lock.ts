// The lock of the market's escrow: any two of buyer, seller and arbiter can open it. Anyone who knows their public
// identity keys and the escrow's key id can work out the lock.
import { toHex } from '#common/bytes.ts'
import { ANYONE, childOfPublicKey, type ProtocolID } from '../keys/brc42.ts'

export const ESCROW_PROTOCOL: ProtocolID = [2, 'morvik escrow']

/** The public key that a party has in one escrow; `root` is their identity key, in hex. */
export const escrowKey = (root: string, keyID: string): Uint8Array =>
  childOfPublicKey(ANYONE, ESCROW_PROTOCOL, keyID, root)

const TWO_OF_THREE = /^5221(0[23][0-9a-f]{64})21(0[23][0-9a-f]{64})21(0[23][0-9a-f]{64})53ae$/

/**
 * Whether any two of three keys open the lock, and buyer and seller hold one key each. Then nobody can open it without
 * one of them.
 */
export function isEscrowOf(script: string, keyID: string, buyer: string, seller: string): boolean {
  const keys = TWO_OF_THREE.exec(script.toLowerCase())?.slice(1) ?? []
  // Somebody whose key is in there twice could open it alone.
  if (buyer === seller || new Set(keys).size < 3) return false
  return [buyer, seller].every((root) => keys.includes(toHex(escrowKey(root, keyID))))
}
