// Encrypts in the same format as the BSV library, but with the browser's cipher. With some megabytes, the library would
// block the page for seconds.
import type { KeyDeriverApi, WalletProtocol } from '@bsv/sdk'
import { type Bytes, joinBytes } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'

const IV_LENGTH = 32

/** The key with which a wallet seals. */
export async function cipherKeyOf(
  keys: KeyDeriverApi,
  { protocolID, keyID, counterparty = 'self' }: { protocolID: WalletProtocol; keyID: string; counterparty?: string },
): Promise<Bytes> {
  // `deriveSymmetricKey` blocks the app for longer, so only use it if the other function is missing.
  const key =
    (await keys.deriveSymmetricKeyAsync?.(protocolID, keyID, counterparty)) ??
    keys.deriveSymmetricKey(protocolID, keyID, counterparty)
  return Uint8Array.from(key.toArray('be', 32))
}

export const aesKey = (key: Bytes, use: 'encrypt' | 'decrypt') =>
  crypto.subtle.importKey('raw', key, 'AES-GCM', false, [use])

export async function sealBytes(key: Bytes, plain: Bytes): Promise<Bytes> {
  const iv = randomBytes(IV_LENGTH)
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await aesKey(key, 'encrypt'), plain)
  return joinBytes(iv, new Uint8Array(sealed))
}

/** Throws if the box was not sealed with that key. */
export async function openBytes(key: Bytes, box: Bytes): Promise<Bytes> {
  const cipher = { name: 'AES-GCM', iv: box.subarray(0, IV_LENGTH) }
  const plain = await crypto.subtle.decrypt(cipher, await aesKey(key, 'decrypt'), box.subarray(IV_LENGTH))
  return new Uint8Array(plain)
}
