// The lock of a Sigil (a collectible older than ordinals) that its holder can move without the issuer. To spend it, the
// holder signs, and reveals the name or id of the collection. The lock holds only the hash of that.
import { type Bytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hashOfAddress } from '../keys/address.ts'
import { OP } from './opcodes.ts'
import { writeScript } from './write.ts'

/** The lock in hex, followed by the piece's JSON. */
export function sigilV1ScriptHex(collectionHash: Bytes, address: string, metadata: string): string {
  if (collectionHash.length !== 20) throw new Failure('invalid', 'the collection lock is a 20-byte hash')
  const owner = hashOfAddress(address)
  if (!owner) throw new Failure('invalid', 'not an address')
  return toHex(
    writeScript(
      ...[OP.HASH160, collectionHash, OP.EQUALVERIFY],
      ...[OP.DUP, OP.HASH160, owner, OP.EQUALVERIFY, OP.CHECKSIG],
      ...[OP.RETURN, metadata],
    ),
  )
}
