// A seller's photos of a trading card, as the sides of its model.
import { bytesUpTo, leaveBody } from '#chain/content/body.ts'
import { toBase64 } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { loadPicture } from '#common/picture.ts'
import { request } from '#common/request.ts'
import { newSurface } from '#pieces/pictures/surface.ts'
import { sizeSvgDataUrl } from '#pieces/pictures/svg-size.ts'

const PHOTO_MS = 30_000
/** The largest photo, in bytes. There has to be a limit, because strangers send them. */
const PHOTO_MAX = 24 * 1024 * 1024
/** Sharp enough for reading a card, and small enough for a phone's graphics. */
const LONGEST_SIDE = 2048
const JPEG_QUALITY = 0.92

const WIDTH = 2.5
const LEAST_HEIGHT = 1
const MOST_HEIGHT = 6

const unloaded = 'a photo of the card did not load'

/** The photo's file as a data address. */
export async function photoDataUrl(address: string): Promise<string> {
  const answer = address ? await request(address, { signal: deadline(PHOTO_MS) }).catch(() => null) : null
  if (!answer) throw new Failure('busy', unloaded)
  if (!answer.ok) {
    await leaveBody(answer)
    throw new Failure('not-found', `${unloaded} (${answer.status})`)
  }
  const bytes = await bytesUpTo(answer, PHOTO_MAX).catch(() => null)
  if (!bytes) throw new Failure('refused', unloaded)
  const type = answer.headers.get('content-type')?.replaceAll(' ', '') || 'image/jpeg'
  return `data:${type};base64,${toBase64(bytes)}`
}

interface CardSide {
  image: string
  /** The size of the original photo in pixels. `image` may be smaller. */
  width: number
  height: number
}

/** The photo, redrawn as a JPEG, so that a model can use it whatever kind of picture it was. */
export async function cardSide(address: string): Promise<CardSide> {
  const picture = await loadPicture(sizeSvgDataUrl(await photoDataUrl(address))).catch((error) => {
    throw error instanceof Failure && error.code !== 'invalid' ? error : new Failure('refused', unloaded)
  })
  const { naturalWidth: width, naturalHeight: height } = picture
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height, 1))
  const surface = newSurface(width * scale, height * scale)
  surface.getContext('2d')?.drawImage(picture, 0, 0, surface.width, surface.height)
  return { image: surface.toDataURL('image/jpeg', JPEG_QUALITY), width, height }
}

/** All cards have the same width; the front's photo decides how high they are: 300 × 420 pixels → 2.5 × 3.5. */
export function cardSize({ width, height }: Pick<CardSide, 'width' | 'height'>): { width: number; height: number } {
  const asPhotographed = WIDTH * (height / Math.max(1, width))
  return { width: WIDTH, height: Math.min(MOST_HEIGHT, Math.max(LEAST_HEIGHT, asPhotographed)) }
}
