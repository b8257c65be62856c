// The lock of the market's escrow: two of buyer, seller and arbiter open it. Whoever knows their identity keys can work it out.
import { toHex } from '#common/bytes.ts'
import { ANYONE, childOfPublicKey, type ProtocolID } from '../keys/brc42.ts'

export const ESCROW_PROTOCOL: ProtocolID = [2, 'morvik escrow']

/** The public key by which a party opens one escrow; `root`: their identity key, hex. */
export const escrowKey = (root: string, keyID: string): Uint8Array =>
  childOfPublicKey(ANYONE, ESCROW_PROTOCOL, keyID, root)

const TWO_OF_THREE = /^5221(0[23][0-9a-f]{64})21(0[23][0-9a-f]{64})21(0[23][0-9a-f]{64})53ae$/

/** Whether two of three open the lock, and both of these people are among them: then neither the third nor anybody else can alone. */
export function isEscrowOf(script: string, keyID: string, buyer: string, seller: string): boolean {
  const keys = TWO_OF_THREE.exec(script.toLowerCase())?.slice(1) ?? []
  // A key that stands there twice opens it alone.
  if (buyer === seller || new Set(keys).size < 3) return false
  return [buyer, seller].every((root) => keys.includes(toHex(escrowKey(root, keyID))))
}
