// Makes pictures smaller, so that they can be put on chain.
import { type Bytes, fromBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { longBase64 } from '#common/long-texts.ts'
import { bareFile } from './bare-file.ts'

export interface PictureData {
  base64: string
  type: string
}

interface ShrunkPicture extends PictureData {
  /** Whether the picture was made smaller. */
  shrunk: boolean
  /** The size of the picture. Not set for GIF and SVG. */
  width?: number
  height?: number
}

interface ShrinkOptions {
  /**
   * The maximum length of the longer side, in pixels. Only applies if the file is too large. A picture that is very
   * long, such as a whole chat, may be longer: it only has to be readable.
   */
  side?: number
  maxBytes?: number
}

const SIDES = [1, 0.75, 0.55, 0.4, 0.3, 0.2]
const JPEG_QUALITIES = [0.9, 0.82, 0.72, 0.6]
/** The maximum width of the copy that is searched for transparent pixels. */
const SAMPLE_WIDTH = 256
/** Photos of many phones that other phones and browsers can't show. */
const RARELY_SHOWN = /^image\/hei[cf]/i

/** Reads a file that the user chose. */
export async function bytesOf(file: Blob): Promise<Bytes> {
  const bytes = await file.arrayBuffer().catch(() => {
    throw new Failure('invalid', 'That file could not be read. Choose it again.')
  })
  if (bytes.byteLength === 0) throw new Failure('invalid', 'That file is empty.')
  return new Uint8Array(bytes)
}

/** Reads a picture file without changing it. */
export const readPictureFile = async (file: Blob): Promise<PictureData> => ({
  base64: await longBase64(await bytesOf(file)),
  type: file.type || 'application/octet-stream',
})

/** Returns a picture or a video without what a camera wrote beside it, such as the place of somebody's home. */
export const bareBytes = async (file: Blob): Promise<Bytes> => bareFile(await bytesOf(file))

/** Reads a file that strangers will get, without what a camera wrote beside it. */
export const readBareFile = async (file: Blob): Promise<PictureData> => ({
  base64: await longBase64(await bareBytes(file)),
  type: file.type || 'application/octet-stream',
})

/** Like `readBareFile`, for a picture that everybody should see. Makes a JPEG of types that few devices can show. */
export const readSharedPicture = (file: Blob): Promise<PictureData> =>
  RARELY_SHOWN.test(file.type) ? shrinkPicture(file) : readBareFile(file)

/** Like `readSharedPicture`, but returns a file. */
export async function sharedPicture(file: Blob): Promise<Blob> {
  if (!RARELY_SHOWN.test(file.type)) return new Blob([await bareBytes(file)], { type: file.type })
  const { base64, type } = await shrinkPicture(file)
  return new Blob([fromBase64(base64)], { type })
}

interface Size {
  width: number
  height: number
}

const atLeastOne = (pixels: number): number => Math.max(1, Math.round(pixels))

/** The sizes to try until the file is small enough, the largest first. */
export function sizesToTry({ width, height }: Size, side: number): Size[] {
  const longer = Math.min(Math.max(width, height), 2 * Math.min(width, height))
  return SIDES.map((part) => {
    const scale = Math.min(1, Math.round(Math.min(side, longer) * part) / longer)
    return { width: atLeastOne(width * scale), height: atLeastOne(height * scale) }
  })
}

function draw(picture: ImageBitmap, { width, height }: Size, ground?: string): CanvasRenderingContext2D {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width, height })
  const pen = canvas.getContext('2d')
  if (!pen) throw new Failure('busy', 'that file is not a picture this device can read')
  if (ground) {
    pen.fillStyle = ground
    pen.fillRect(0, 0, width, height)
  }
  pen.drawImage(picture, 0, 0, width, height)
  return pen
}

function isTransparent(picture: ImageBitmap): boolean {
  const width = Math.max(1, Math.min(SAMPLE_WIDTH, picture.width))
  const height = atLeastOne((picture.height * width) / picture.width)
  const { data } = draw(picture, { width, height }).getImageData(0, 0, width, height)
  for (let alpha = 3; alpha < data.length; alpha += 4) if ((data[alpha] ?? 255) < 255) return true
  return false
}

const encode = ({ canvas }: CanvasRenderingContext2D, type: string, quality?: number): Promise<Blob | null> =>
  new Promise((resolve) => canvas.toBlob(resolve, type, quality))

/** Makes a picture smaller until the file has at most `maxBytes`. Never changes GIF and SVG files. */
export async function shrinkPicture(
  file: Blob,
  { side = 2048, maxBytes = 1_048_576 }: ShrinkOptions = {},
): Promise<ShrunkPicture> {
  if (/gif|svg/i.test(file.type)) return { ...(await readPictureFile(file)), shrunk: false }
  const picture = await createImageBitmap(file).catch(() => {
    throw new Failure('invalid', 'that file is not a picture this device can read')
  })
  try {
    if (file.size <= maxBytes && !RARELY_SHOWN.test(file.type)) {
      const { width, height } = picture
      return { ...(await readBareFile(file)), shrunk: false, width, height }
    }
    const clear = /png|webp|avif/i.test(file.type) && isTransparent(picture)
    for (const size of sizesToTry(picture, side)) {
      const drawn = draw(picture, size, clear ? undefined : 'white')
      for (const quality of clear ? [undefined] : JPEG_QUALITIES) {
        const blob = await encode(drawn, clear ? 'image/png' : 'image/jpeg', quality)
        if (blob && blob.size <= maxBytes) return { ...(await readPictureFile(blob)), shrunk: true, ...size }
      }
    }
  } finally {
    picture.close()
  }
  throw new Failure('invalid', 'that picture is too big even after shrinking it; keep the original instead')
}
