// Makes recoloured pictures. `tintedPictureUrl` makes each only once, and keeps it until the page is closed.
import { Failure } from '#common/errors.ts'
import { readPicture } from '../pictures/load.ts'
import { blobUrl, newSurface } from '../pictures/surface.ts'
import type { Tint } from './egg.ts'
import { hueTint } from './recolour.ts'

const LONGEST_SIDE = 720

const made = new Map<string, Promise<string>>()

/** Returns the address of a recoloured picture. It is made from the first of the `urls` that can be read. */
export function tintedPictureUrl(urls: readonly string[], tint: Tint): Promise<string> {
  const key = `${tint}|${urls.join('|')}`
  const known = made.get(key)
  if (known) return known
  const work = tintFirst(urls, tint)
  made.set(key, work)
  work.catch(() => made.delete(key))
  return work
}

async function tintFirst(urls: readonly string[], tint: Tint): Promise<string> {
  let failure: unknown = new Failure('not-found', 'That picture could not be read.')
  for (const url of urls) {
    try {
      return await tintOne(url, tint)
    } catch (error) {
      failure = error
    }
  }
  throw failure
}

async function tintOne(url: string, tint: Tint): Promise<string> {
  const picture = await readPicture(url)
  const { naturalWidth, naturalHeight } = picture
  const scale = Math.min(1, LONGEST_SIDE / Math.max(naturalWidth, naturalHeight))
  const surface = newSurface(naturalWidth * scale, naturalHeight * scale)
  recolour(surface, picture, (pixels) => hueTint(pixels, tint))
  return canvasPngUrl(surface)
}

/** Draws a picture on the whole canvas, and lets `change` recolour its pixels. */
export function recolour(
  surface: HTMLCanvasElement,
  picture: CanvasImageSource,
  change: (pixels: Uint8ClampedArray) => void,
): void {
  const pen = surface.getContext('2d')
  if (!pen) throw new Failure('busy', 'No canvas here.')
  pen.drawImage(picture, 0, 0, surface.width, surface.height)
  const pixels = pen.getImageData(0, 0, surface.width, surface.height)
  change(pixels.data)
  pen.putImageData(pixels, 0, 0)
}

/** Returns an address for the canvas as a PNG. Release the address later. */
export async function canvasPngUrl(surface: HTMLCanvasElement): Promise<string> {
  const url = await blobUrl(surface, 'image/png')
  if (!url) throw new Failure('busy', 'The picture could not be made.')
  return url
}
