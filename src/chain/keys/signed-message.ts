// Bitcoin Signed Messages: texts that the holder of an address signs for people and services.
import { type Bytes, joinBytes, toBase64, utf8 } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import { varIntBytes } from '../tx/beef.ts'
import { signRecoverable } from './curve.ts'

const MAGIC = utf8('Bitcoin Signed Message:\n')

export const messageHash = (message: Uint8Array): Bytes =>
  hash256(joinBytes(Uint8Array.of(MAGIC.length), MAGIC, Uint8Array.from(varIntBytes(message.length)), message))

/** The signature in its short form, Base64, from which anybody can tell the address that signed. */
export function signMessage(key: Uint8Array, message: string | Uint8Array, compressed = true): string {
  const bytes = typeof message === 'string' ? utf8(message) : message
  const { signature, recovery } = signRecoverable(key, messageHash(bytes))
  return toBase64(joinBytes(Uint8Array.of(27 + recovery + (compressed ? 4 : 0)), signature))
}
