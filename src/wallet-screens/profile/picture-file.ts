// Prepares a picture file that the user chose, so that it can be written on chain.
import { Failure } from '#common/errors.ts'
import { type PictureData, readPictureFile, shrinkPicture } from '#people/pictures/shrink.ts'

/** The largest size for a GIF. GIFs are never made smaller, since they may be animated. */
const GIF_MAX_BYTES = 8 * 1024 * 1024
const MAX = { side: 1200, maxBytes: 600 * 1024 }

export interface PreparedPicture extends PictureData {
  /** A data URL that shows the picture until it is saved. */
  preview: string
}

export async function preparePicture(file: File): Promise<PreparedPicture> {
  const isGif = /gif/i.test(file.type)
  if (isGif && file.size > GIF_MAX_BYTES)
    throw new Failure('invalid', 'a GIF is inscribed as it is and must be under 8 MB')
  const { base64, type } = isGif ? await readPictureFile(file) : await shrinkPicture(file, MAX)
  return { base64, type, preview: `data:${type};base64,${base64}` }
}
