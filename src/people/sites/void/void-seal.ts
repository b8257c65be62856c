// What a .void site holds is sealed with the key in its address.
import { type Bytes, joinBytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'

/** Stands in all that is sealed: it never changes. */
const LABEL = 'quenrix void seal:'
const IV_BYTES = 12

const keyOf = (siteKey: string): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', sha256(utf8(LABEL + siteKey)), 'AES-GCM', false, ['encrypt', 'decrypt'])

export async function sealVoid(siteKey: string, bytes: Bytes): Promise<Bytes> {
  const iv = randomBytes(IV_BYTES)
  return joinBytes(
    iv,
    new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await keyOf(siteKey), bytes)),
  )
}

export async function openVoid(siteKey: string, sealed: Bytes): Promise<Bytes> {
  const iv = sealed.subarray(0, IV_BYTES)
  try {
    const opened = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await keyOf(siteKey), sealed.subarray(IV_BYTES))
    return new Uint8Array(opened)
  } catch {
    throw new Failure('damaged', 'That address does not open this site.')
  }
}
