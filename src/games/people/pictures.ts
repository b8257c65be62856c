// Pictures that are loaded or drawn once and then shared, such as faces and the soft shadow.
import { CanvasTexture } from 'three'
import { within } from '#common/clock.ts'
import { loadPicture } from '#common/picture.ts'
import { forAll } from '../world3d/track.ts'

const MOST_FACES = 300
const PATIENCE_MS = 15_000

/** Loaded pictures by their address. The oldest comes first. */
const faces = new Map<string, Promise<HTMLImageElement | null>>()

/** Loads a picture from outside so that it can be used as a texture. Returns null if that fails or takes too long. */
export function pictureOf(address: string): Promise<HTMLImageElement | null> {
  const known = faces.get(address)
  if (known) return known
  for (const oldest of faces.keys()) {
    if (faces.size < MOST_FACES) break
    faces.delete(oldest)
  }
  const picture = loadPicture(address, { anonymous: true }).catch(() => null)
  const loading = within(PATIENCE_MS, picture, null)
  faces.set(address, loading)
  // Forget a picture that failed, so that the next call loads it again.
  void loading.then((face) => {
    if (!face && faces.get(address) === loading) faces.delete(address)
  })
  return loading
}

let shadow: CanvasTexture | undefined

export function shadowTexture(): CanvasTexture {
  if (shadow) return shadow
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 64
  const pen = canvas.getContext('2d')
  if (pen) {
    const shade = pen.createRadialGradient(32, 32, 0, 32, 32, 32)
    shade.addColorStop(0, 'rgb(0 0 0 / 55%)')
    shade.addColorStop(0.6, 'rgb(0 0 0 / 30%)')
    shade.addColorStop(1, 'rgb(0 0 0 / 0%)')
    pen.fillStyle = shade
    pen.fillRect(0, 0, 64, 64)
  }
  shadow = forAll(new CanvasTexture(canvas))
  return shadow
}
