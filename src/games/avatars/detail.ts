// Draws people with less detail from further away: first with fewer triangles, then also without the ink line.

import { type BufferGeometry, type Camera, LOD, type Object3D, PerspectiveCamera, Vector3 } from 'three'
import { isThumbed } from '#common/thumbed.ts'

/**
 * How far away, in metres, a body is still drawn whole, and still has its ink line. People look smaller on a phone, so
 * the distances are shorter there.
 */
const REACHES = { desk: { whole: 6, ink: 16 }, touch: { whole: 3.5, ink: 10 } }

/** The vertical scale of a camera that sees 70 degrees. The distances above are for this camera. */
const USUAL = 1 / Math.tan((35 * Math.PI) / 180)

const eyes = new Vector3()
const place = new Vector3()

interface Piece {
  readonly solid: Object3D & { geometry: BufferGeometry }
  readonly line: Object3D & { geometry: BufferGeometry }
  readonly levels: Levels
}

/** The shapes to draw when somebody is near, some steps away, and far away. */
export type Levels = readonly [whole: BufferGeometry, fewer: BufferGeometry, fewest: BufferGeometry]

/** Extends LOD so that the renderer calls `update` before it looks at the children. */
export class Detail extends LOD {
  readonly pieces: Piece[] = []
  private readonly reach = REACHES[isThumbed() ? 'touch' : 'desk']

  override update(camera: Camera): void {
    eyes.setFromMatrixPosition(camera.matrixWorld)
    place.setFromMatrixPosition(this.matrixWorld)
    // A narrow view makes things look nearer.
    const nearer = (camera.projectionMatrix.elements[5] ?? 1) / USUAL
    const away = eyes.distanceTo(place) / this.matrixWorld.getMaxScaleOnAxis() / nearer
    const isNear = away < this.reach.whole || !(camera instanceof PerspectiveCamera)
    const level = isNear ? 0 : away < this.reach.ink ? 1 : 2
    for (const { solid, line, levels } of this.pieces) {
      solid.geometry = line.geometry = levels[level]
      line.visible = level < 2
    }
  }
}
