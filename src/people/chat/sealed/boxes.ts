// Encrypts texts with a key that several people have. The result is "<initialisation vector>.<ciphertext>" in Base64.

import { aesKey } from '#chain/seals/aes.ts'
import { type Bytes, fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'

const IV_BYTES = 12

export async function sealUnder(key: Bytes, text: string): Promise<string> {
  const iv = randomBytes(IV_BYTES)
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await aesKey(key, 'encrypt'), utf8(text))
  return `${toBase64(iv)}.${toBase64(new Uint8Array(sealed))}`
}

export async function openUnder(key: Bytes, iv: string, sealed: string): Promise<string> {
  const algorithm = { name: 'AES-GCM', iv: fromBase64(iv) }
  return fromUtf8(
    new Uint8Array(await crypto.subtle.decrypt(algorithm, await aesKey(key, 'decrypt'), fromBase64(sealed))),
  )
}

/** Encrypts a copy of a record for the members of a sealed room. `key` comes from `sealWithOf`. */
export const sealBoxText = async (key: string, text: string): Promise<string> =>
  `s1.${await sealUnder(fromBase64(key), text)}`

export async function hmac(key: Bytes, text: string): Promise<Bytes> {
  const known = await crypto.subtle.importKey('raw', key, { name: 'HMAC', hash: 'SHA-256' }, false, ['sign'])
  return new Uint8Array(await crypto.subtle.sign('HMAC', known, utf8(text)))
}
