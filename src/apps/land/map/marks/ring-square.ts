import { type Camera, type MapSize, toScreen } from '../camera.ts'

/** Returns the square on the screen that contains all districts up to this ring. */
export function ringSquare(camera: Camera, size: MapSize, ring: number) {
  const { x, y } = toScreen(camera, size, -ring, -ring)
  return { x, y, side: (2 * ring + 1) * camera.cell }
}
