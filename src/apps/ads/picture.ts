// Prepares an ad's picture for its slot, and puts it on chain, at the network's cost if possible.
import { fileScript } from '#chain/scripts/file.ts'
import { toBase64, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { loadPicture } from '#common/picture.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import { sharedPicture } from '#people/pictures/shrink.ts'
import { isSponsorFree } from '#people/reader/sponsor.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/**
 * The largest ad picture, in bytes, that the network pays for: first for people who never pay, then for everybody else.
 */
const FREE_MAX = 8_388_608
const SPONSORED_MAX = 262_144
const AIM = 300_000
const QUALITIES = [0.92, 0.85, 0.75, 0.6]
/** Picture types that may be animated. They are not redrawn, because that would stop the animation. */
const MOVING = /gif|webp|apng/i

export const sponsoredMax = (free: boolean): number => (free ? FREE_MAX : SPONSORED_MAX)

export async function prepareAdPicture(file: File, width: number, height: number): Promise<Blob> {
  const failed = new Failure('invalid', 'That picture could not be made.')
  const shared = await sharedPicture(file)
  const picture = await load(shared).catch(() => {
    throw failed
  })
  if (MOVING.test(shared.type) || shared.size > AIM) return new Blob([shared], { type: shared.type || 'image/gif' })
  const canvas = new OffscreenCanvas(width, height)
  const scale = Math.max(width / picture.width, height / picture.height)
  const w = picture.width * scale
  const h = picture.height * scale
  canvas.getContext('2d')?.drawImage(picture, (width - w) / 2, (height - h) / 2, w, h)
  let made = await canvas.convertToBlob({ type: 'image/png' })
  for (const quality of QUALITIES) {
    if (made.size <= AIM) break
    made = await canvas.convertToBlob({ type: 'image/jpeg', quality })
  }
  if (made.size === 0) throw failed
  return made
}

/** Loads the file into an image element, because browsers can't make a bitmap from an SVG file. */
async function load(file: Blob): Promise<HTMLImageElement> {
  const url = URL.createObjectURL(file)
  try {
    return await loadPicture(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}

export const putAdPictureOnChain = oncePerFile('ad', async (picture: Blob, address: string, onStep) => {
  const { type } = picture
  const bytes = new Uint8Array(await picture.arrayBuffer())
  if (bytes.length <= sponsoredMax(await isSponsorFree(address))) {
    onStep('Putting the picture on chain…')
    const signed = { p: 'morvik-sponsor', a: address, sha: toHex(sha256(bytes)), t: unixNow() }
    const { pub, sig, t } = await window.quenrix.wallet.signRecord(signed)
    const map = { p: 'morvik-picture', use: 'ad' }
    const order = jsonPost({ toAddress: address, contentType: type, base64: toBase64(bytes), map, pub, sig, t })
    const answer = await readAnswer(await readerFetchOnce('/api/sponsor/inscribe', order))
    const { txid, fallback } = answer.body
    if (answer.ok && typeof txid === 'string' && txid) return `${txid}_0`
    if (!answer.ok && fallback !== true && answer.status !== 413)
      throw refusalOf(answer, `The network answered ${answer.status}.`)
  }
  const size = bytes.length >= 1_000_000 ? ` (${(bytes.length / 1_000_000).toFixed(1)} MB)` : ''
  onStep(`Paying for the picture${size} from this wallet…`)
  await checkStillInFront(address)
  const { txid } = await window.quenrix.wallet.payScripts([{ lockingScript: fileScript(bytes, type), satoshis: 0 }])
  if (!txid) throw new Failure('busy', 'The picture did not go on chain.')
  return `${txid}_0`
})
