// Photos from the phone's gallery or its camera.

import { type Bytes, fromBase64 } from '#common/bytes.ts'
import { askForFiles } from '#common/files/ask-for-files.ts'

export interface PickedPhoto {
  bytes: Bytes
  /** For example "image/jpeg". */
  type: string
  /** The ending of its file name, for example "jpg". */
  format: string
}

/** Both return null if the user chose no photo. */
export interface Photos {
  pick(): Promise<PickedPhoto | null>
  take(): Promise<PickedPhoto | null>
}

const QUALITY = 90
/** The plugin's error codes for a user who closed the gallery or the camera. */
const CLOSED = new Set(['OS-PLUG-CAMR-0006', 'OS-PLUG-CAMR-0020'])

export const nativePhotos: Photos = {
  pick: () =>
    unlessClosed(async () => {
      const { Camera, MediaTypeSelection } = await import('@capacitor/camera')
      const mediaType = MediaTypeSelection.Photo
      const { results } = await Camera.chooseFromGallery({
        mediaType,
        limit: 1,
        quality: QUALITY,
        includeMetadata: true,
      })
      return results[0]
    }),
  take: () =>
    unlessClosed(async () => {
      const { Camera } = await import('@capacitor/camera')
      return Camera.takePhoto({ quality: QUALITY, includeMetadata: true })
    }),
}

async function unlessClosed(
  choose: () => Promise<{ uri?: string; metadata?: { format: string } } | undefined>,
): Promise<PickedPhoto | null> {
  try {
    const photo = await choose()
    if (!photo?.uri) return null
    const { Filesystem } = await import('@capacitor/filesystem')
    const { data } = await Filesystem.readFile({ path: photo.uri })
    const bytes = typeof data === 'string' ? fromBase64(data) : new Uint8Array(await data.arrayBuffer())
    const format = photo.metadata?.format.toLowerCase() || 'jpg'
    return { bytes, format, type: `image/${format === 'jpg' ? 'jpeg' : format}` }
  } catch (error) {
    if (error instanceof Error && 'code' in error && CLOSED.has(String(error.code))) return null
    throw error
  }
}

export const browserPhotos: Photos = {
  pick: () => chooseFile(),
  // Phones open their camera; computers offer their files.
  take: () => chooseFile('environment'),
}

async function chooseFile(capture?: string): Promise<PickedPhoto | null> {
  const input = document.createElement('input')
  input.accept = 'image/*'
  if (capture) input.setAttribute('capture', capture)
  const [file] = await askForFiles(input)
  return file ? photoOf(file) : null
}

async function photoOf(file: File): Promise<PickedPhoto> {
  const format = /\.([^.]+)$/.exec(file.name)?.[1]?.toLowerCase() ?? 'jpg'
  return { bytes: new Uint8Array(await file.arrayBuffer()), type: file.type || 'image/jpeg', format }
}
