// Long texts that the wallet seals for itself: the page would stand still for a second at a megabyte.
import type { ProtoWallet } from '@bsv/sdk'
import { fromBase64, fromUtf8, toBase64 } from '#common/bytes.ts'
import { cipherKeyOf, openBytes, sealBytes } from './aes.ts'
import { bytesWithin, openText, type SealingWallet, type SealKey, sealText } from './seal.ts'

/** A wallet whose keys are at hand; any other one ciphers by itself. */
export type OwnWallet = SealingWallet & Pick<ProtoWallet, 'keyDeriver'>

/** null where the browser has no cipher, as on pages without https. */
const cipherKey = async ({ keyDeriver }: OwnWallet, own: SealKey) =>
  keyDeriver && globalThis.crypto.subtle ? cipherKeyOf(keyDeriver, own) : null

/** Fails with `tooLong` above so many bytes. */
export async function sealLong(
  wallet: OwnWallet,
  own: SealKey,
  text: string,
  most?: number,
  tooLong?: string,
): Promise<string> {
  const key = await cipherKey(wallet, own)
  if (!key) return sealText(wallet, own, text, most, tooLong)
  return toBase64(await sealBytes(key, bytesWithin(text, most, tooLong)))
}

export async function openLong(wallet: OwnWallet, own: SealKey, box: string): Promise<string> {
  const key = await cipherKey(wallet, own)
  return key ? fromUtf8(await openBytes(key, fromBase64(box))) : openText(wallet, own, box)
}
