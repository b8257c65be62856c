// Seals long texts that only the wallet itself opens, without blocking the page: a megabyte would take a second.
import type { ProtoWallet } from '@bsv/sdk'
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import { longBase64, longUtf8 } from '#common/long-texts.ts'
import { cipherKeyOf, openBytes, sealBytes } from './aes.ts'
import { mustFit, openText, type SealingWallet, type SealKey, sealText } from './seal.ts'

/** A wallet that may have its keys at hand; if not, it encrypts by itself. */
export type OwnWallet = SealingWallet & Pick<ProtoWallet, 'keyDeriver'>

/**
 * The key to seal with; null if the wallet's keys are not at hand, or if the browser has no cipher, as on pages without
 * https.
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
  // Let the page draw in between: the browser's cipher, too, may block it.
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
