import { type Camera, type MapSize, toScreen } from '../camera.ts'

/** The square around all rings up to one, on the screen. */
export function ringSquare(camera: Camera, size: MapSize, ring: number) {
  const { x, y } = toScreen(camera, size, -ring, -ring)
  return { x, y, side: (2 * ring + 1) * camera.cell }
}
