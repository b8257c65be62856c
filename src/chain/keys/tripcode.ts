import { type Bytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

const SALT = utf8('quenrix-hashmark-k3')
const ROUNDS = 300_000

/** Makes the private key of a tripcode, which is a secret text that opens a wallet. Every device makes the same key. */
export async function tripcodeKey(secret: string): Promise<Bytes> {
  const subtle = globalThis.crypto?.subtle
  if (!subtle) throw new Failure('not-found', 'This platform has no WebCrypto, so a tripcode cannot be derived here.')
  const material = await subtle.importKey('raw', utf8(secret), 'PBKDF2', false, ['deriveBits'])
  const bits = await subtle.deriveBits(
    { name: 'PBKDF2', hash: 'SHA-256', salt: SALT, iterations: ROUNDS },
    material,
    256,
  )
  return new Uint8Array(bits)
}
