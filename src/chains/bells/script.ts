/*
 * Turns a Bells address into its output script, trying the segwit form first and Base58Check
 * second.
 */
import { fromBase58Check } from '#chain/keys/address.ts'
import { type Bytes, fromHex, joinBytes } from '#common/bytes.ts'
import { BELLS_PREFIX } from '../keys/chain-keys.ts'
import { readSegwitAddress } from '../keys/segwit-address.ts'

const P2PKH = 25
const P2SH = 30

/** The output script that pays a Bells address, or null if the text is not one. */
export function bellsOutputScript(address: string): Bytes | null {
  const segwit = readSegwitAddress(BELLS_PREFIX, address)
  if (segwit) {
    const { version, program } = segwit
    // Version 0 stays 0, while version 1 becomes 0x51, the opcode that pushes 1.
    return joinBytes(Uint8Array.of(version && 0x50 + version, program.length), program)
  }
  const payload = /^[1-9A-HJ-NP-Za-km-z]{26,35}$/.test(address) ? fromBase58Check(address) : null
  // One prefix byte and a 20-byte hash; a null payload ends here too.
  if (payload?.length !== 21) return null
  const hash = payload.subarray(1)
  if (payload[0] === P2PKH) return joinBytes(fromHex('76a914'), hash, fromHex('88ac'))
  if (payload[0] === P2SH) return joinBytes(fromHex('a914'), hash, fromHex('87'))
  return null
}
