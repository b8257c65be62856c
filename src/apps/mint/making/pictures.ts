// Checks that every picture of a collection is a PNG, and as large as the others.
import { sameBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { LayerFolder } from './folder.ts'

const PNG = Uint8Array.of(137, 80, 78, 71, 13, 10, 26, 10)
const LEAST_SIZE = 512
const LARGEST_SIZE = 2048

export interface Size {
  width: number
  height: number
}

async function sizeOf(file: File): Promise<Size> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new Failure('invalid', `${file.name} could not be read as a picture.`)
  })
  const { width, height } = picture
  picture.close()
  return { width, height }
}

export async function checkPictures({ layers, first }: LayerFolder): Promise<Size> {
  const pictures = layers.flatMap(({ name, variants }) =>
    variants.map(({ file }) => ({ file, called: `${name}/${file.name}` })),
  )
  for (const { file, called } of pictures) {
    const start = new Uint8Array(await file.slice(0, PNG.length).arrayBuffer())
    if (!sameBytes(start, PNG)) throw new Failure('invalid', `${called} is not a PNG.`)
  }
  const all = await sizeOf(first)
  for (const { file, called } of pictures) {
    const { width, height } = await sizeOf(file)
    if (width !== all.width || height !== all.height)
      throw new Failure(
        'invalid',
        `${called} is ${width}×${height}; the others are ${all.width}×${all.height}. Every picture must be the same size.`,
      )
  }
  return all
}

/**
 * Returns how many pixels the longer side of a piece gets. If possible, that is a whole multiple of the pictures' own
 * size, so that their pixels stay sharp.
 */
export function pieceSize({ width, height }: Size): number {
  const larger = Math.max(width, height)
  return Math.min(LARGEST_SIZE, larger * Math.max(1, Math.ceil(LEAST_SIZE / larger)))
}
