// Encrypts the content of a site with the key in its address.
import { type Bytes, joinBytes, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'

/** All keys are derived with this text, so it must never change. */
const LABEL = 'quenrix void seal:'
const IV_BYTES = 12

const keyOf = (siteKey: string): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', sha256(utf8(LABEL + siteKey)), 'AES-GCM', false, ['encrypt', 'decrypt'])

/**
 * Encrypts a version of a site. The result is always the same for the same version, so that another try is the same
 * payment.
 */
export const sealVersion = (siteKey: string, bytes: Bytes): Promise<Bytes> =>
  sealVoid(siteKey, bytes, sha256(joinBytes(utf8(siteKey), bytes)).slice(0, IV_BYTES))

export async function sealVoid(siteKey: string, bytes: Bytes, iv = randomBytes(IV_BYTES)): Promise<Bytes> {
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
