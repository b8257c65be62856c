// Asks the network to write pictures and user numbers on chain. The network pays, except for large pictures.

import { NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { fromBase64, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { PictureData } from '#people/pictures/shrink.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

export type PictureUse = 'avatar' | 'banner'

const IMAGES = NETWORK_COLLECTIONS.images

/**
 * The same labels go to the house and to the user's wallet, so a picture is described alike
 * whichever of them writes it.
 */
const labelsOf = (use: PictureUse) => ({
  p: 'morvik-picture',
  use,
  app: 'morvik',
  type: 'ord',
  subType: 'collectionItem',
  collectionId: IMAGES.id,
  collection: IMAGES.name,
  name: use === 'avatar' ? 'profile picture' : 'banner',
})

/**
 * Writes a picture on chain and returns its reference. The network pays for small pictures, the user's wallet for large
 * ones.
 */
export async function inscribeProfilePicture(
  address: string,
  { base64, type }: PictureData,
  use: PictureUse,
  onWalletWrites: () => void,
): Promise<string> {
  const map = labelsOf(use)
  // The hash is taken over the decoded bytes, not the base64 text, and ties the signature to this
  // one picture.
  const order = { p: 'morvik-sponsor', a: address, sha: toHex(sha256(fromBase64(base64))), t: unixNow() }
  const { pub, sig, t } = await window.quenrix.wallet.signRecord(order)
  const request = jsonPost({ toAddress: address, contentType: type, base64, map, pub, sig, t })
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/inscribe', request))
  // Only a 413 that also carries `fallback` moves the cost to the user's wallet. A 413 without it
  // ends in the refusal below.
  if (answer.status === 413 && answer.body.fallback) {
    // The user may have switched wallets while the request ran, and the wallet in front now would
    // write and pay for the picture.
    await checkStillInFront(address)
    onWalletWrites()
    const { outpoint } = await window.quenrix.wallet.inscribe({ bytesBase64: base64, contentType: type, map })
    if (!outpoint) throw new Failure('refused', 'your wallet could not write the picture')
    return `ord://${outpoint}`
  }
  const { txid } = answer.body
  if (!answer.ok || typeof txid !== 'string' || !txid) throw refusalOf(answer, `the house said ${answer.status}`)
  return `b://${txid}`
}

/** Mints the user number that every identity gets for free. */
export async function mintNumber(address: string): Promise<{ txid: string; number: number | null }> {
  // Signs the order with its `p`, then sends everything but `p`.
  const { p: _, ...order } = await window.quenrix.wallet.signRecord({ p: 'morvik-mint', a: address, t: unixNow() })
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/mint', jsonPost(order)))
  const { txid, number } = answer.body
  if (!answer.ok || typeof txid !== 'string' || !txid) throw refusalOf(answer, 'the house could not mint right now')
  // The mint stands even if the answer has no whole number; the caller then gets null and has only
  // the txid to show.
  return { txid, number: Number.isInteger(number) ? Number(number) : null }
}
