// Long texts that the wallet seals for itself. The BSV library ciphers in the page, which stands still for a second at a megabyte;
// the browser's own cipher makes the same boxes beside it.
import type { ProtoWallet } from '@bsv/sdk'
import { fromBase64, fromUtf8, joinBytes, toBase64, utf8 } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'
import { openText, type SealingWallet, type SealKey, sealText } from './seal.ts'

/** A wallet whose keys are at hand; any other one ciphers by itself. */
export type OwnWallet = SealingWallet & Pick<ProtoWallet, 'keyDeriver'>

const IV_LENGTH = 32

/** null where the browser has no cipher, as on pages without https. */
async function cipherKey({ keyDeriver }: OwnWallet, { protocolID, keyID, counterparty }: SealKey) {
  const { subtle } = globalThis.crypto
  if (!keyDeriver || !subtle) return null
  const key = keyDeriver.deriveSymmetricKey(protocolID, keyID, counterparty)
  return subtle.importKey('raw', Uint8Array.from(key.toArray('be', 32)), 'AES-GCM', false, ['encrypt', 'decrypt'])
}

export async function sealLong(wallet: OwnWallet, own: SealKey, text: string): Promise<string> {
  const key = await cipherKey(wallet, own)
  if (!key) return sealText(wallet, own, text)
  const iv = randomBytes(IV_LENGTH)
  const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, utf8(text))
  return toBase64(joinBytes(iv, new Uint8Array(sealed)))
}

export async function openLong(wallet: OwnWallet, own: SealKey, box: string): Promise<string> {
  const key = await cipherKey(wallet, own)
  if (!key) return openText(wallet, own, box)
  const bytes = fromBase64(box)
  const iv = bytes.slice(0, IV_LENGTH)
  return fromUtf8(new Uint8Array(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, bytes.slice(IV_LENGTH))))
}
