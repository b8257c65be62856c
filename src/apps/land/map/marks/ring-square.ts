import { type Camera, type MapSize, toScreen } from '../camera.ts'

/** The square on the screen that contains all rings up to `ring`. */
export function ringSquare(camera: Camera, size: MapSize, ring: number) {
  const { x, y } = toScreen(camera, size, -ring, -ring)
  return { x, y, side: (2 * ring + 1) * camera.cell }
}
