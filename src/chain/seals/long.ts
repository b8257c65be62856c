// Long texts that the wallet seals for itself: the page would stand still for a second at a megabyte.
import type { ProtoWallet } from '@bsv/sdk'
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import { longBase64, longUtf8 } from '#common/long-texts.ts'
import { cipherKeyOf, openBytes, sealBytes } from './aes.ts'
import { mustFit, openText, type SealingWallet, type SealKey, sealText } from './seal.ts'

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
  // The browser's cipher, too, may keep the page waiting until it is done.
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
