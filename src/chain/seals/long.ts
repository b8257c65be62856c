// Seals long texts for the wallet itself, without blocking the page. The BSV library would block it for a second for
// each megabyte.
import type { ProtoWallet } from '@bsv/sdk'
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import { longBase64, longUtf8 } from '#common/long-texts.ts'
import { cipherKeyOf, openBytes, sealBytes } from './aes.ts'
import { mustFit, openText, type SealingWallet, type SealKey, sealText } from './seal.ts'

/** A wallet that can seal texts. If it has a `keyDeriver`, the browser's cipher seals them with its key. */
export type OwnWallet = SealingWallet & Pick<ProtoWallet, 'keyDeriver'>

/**
 * The key to seal with. null if the wallet does not offer its keys, or if the browser has no cipher, as on pages
 * without https.
 */
const cipherKey = async ({ keyDeriver }: OwnWallet, own: SealKey) =>
  keyDeriver && globalThis.crypto.subtle ? cipherKeyOf(keyDeriver, own) : null

/** Returns Base64. Throws `tooLong` if the text has more than `most` bytes. */
export async function sealLong(
  wallet: OwnWallet,
  own: SealKey,
  text: string,
  most?: number,
  tooLong?: string,
): Promise<string> {
  const key = await cipherKey(wallet, own)
  if (!key) return sealText(wallet, own, text, most, tooLong)
  // Let the page draw between the steps, because each of them may block it for a moment.
  const breathe = breather()
  const plain = mustFit(await longUtf8(text), most, tooLong)
  await breathe()
  const sealed = await sealBytes(key, plain)
  await breathe()
  return longBase64(sealed)
}

export async function openLong(wallet: OwnWallet, own: SealKey, box: string): Promise<string> {
  const key = await cipherKey(wallet, own)
  if (!key) return openText(wallet, own, box)
  const breathe = breather()
  const sealed = fromBase64(box)
  await breathe()
  const plain = await openBytes(key, sealed)
  await breathe()
  return fromUtf8(plain)
}
