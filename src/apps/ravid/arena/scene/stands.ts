// The stands on top of the wall.
import { type BufferGeometry, Color, CylinderGeometry, type Group, MeshLambertMaterial } from 'three'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import { ARENA_STANDS_TOP, ARENA_WALL_HEIGHT, STANDS_OUTER_RADIUS } from '../floor.ts'

/**
 * Builds six rows of seats, in blocks of two colours. The front edge of each seat is lighter, as if the evening sun lit
 * it.
 */
export function stands(group: Group, track: Track): void {
  const quads = new Quads()
  const wide = 10 / 6
  const high = (ARENA_STANDS_TOP - ARENA_WALL_HEIGHT) / 6
  const violet = new Color('hsl(270, 22%, 44%)')
  const light = new Color('hsl(28, 30%, 56%)')
  const aisle = new Color('#cbb094')
  const parts = 96
  for (let part = 0; part < parts; part++) {
    const isAisle = part % 8 === 0
    const color = isAisle ? aisle : Math.floor(part / 8) % 2 ? light : violet
    const from = (part / parts) * Math.PI * 2
    const to = ((part + 1) / parts) * Math.PI * 2
    const spot = (angle: number, out: number, y: number) => [Math.sin(angle) * out, y, Math.cos(angle) * out] as const
    const inward = [-Math.sin(from), 0, -Math.cos(from)] as const
    for (let step = 0; step < 6; step++) {
      const near = STANDS_OUTER_RADIUS + step * wide
      const low = ARENA_WALL_HEIGHT + step * high
      const far = near + wide
      const top = low + high
      const shade = color.clone().multiplyScalar(0.4)
      const edge = color.clone().multiplyScalar(1.15)
      quads.quad(
        spot(to, near, low),
        spot(from, near, low),
        spot(from, near, top),
        spot(to, near, top),
        inward,
        undefined,
        [shade, shade, edge, edge],
      )
      const front = color.clone().multiplyScalar(1.7)
      const back = color.clone().multiplyScalar(0.9)
      quads.quad(
        spot(to, near, top),
        spot(from, near, top),
        spot(from, far, top),
        spot(to, far, top),
        [0, 1, 0],
        undefined,
        [front, front, back, back],
      )
    }
  }
  addMesh(group, quads, track(new MeshLambertMaterial({ vertexColors: true })), track)
}

/** A round wall that is seen from the inside. */
export function inside(radius: number, high: number): BufferGeometry {
  const wall = new CylinderGeometry(radius, radius, high, 96, 1, true)
  const index = wall.index ? Array.from(wall.index.array) : []
  wall.setIndex(index.reverse())
  const normal = wall.getAttribute('normal')
  for (let at = 0; at < normal.count; at++) normal.setXYZ(at, -normal.getX(at), 0, -normal.getZ(at))
  return wall
}
