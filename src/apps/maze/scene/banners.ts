// Plaques for milestones and miners, pennants of known pools, and the pillars where the chain changed.
import {
  CanvasTexture,
  CylinderGeometry,
  type Group,
  Mesh,
  MeshLambertMaterial,
  NearestFilter,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three'
import type { Track } from '#games/world3d/track.ts'
import { toWorld } from '../layout/ground/grid.ts'
import type { BannerPlace, WallSpot } from '../layout/types.ts'
import { paintBanner, paintPlaque } from './painted.ts'

const GAIN = 1.6
const OUT = 4.93

/** A picture on a wall, `high` above the floor, facing the room. */
function hangPicture(
  group: Group,
  picture: HTMLCanvasElement,
  { gx, gy, dx, dy }: WallSpot,
  [wide, tall]: readonly [number, number],
  high: number,
  track: Track,
): void {
  const mesh = flat(picture, wide, tall, track)
  mesh.position.set(toWorld(gx) + dx * OUT, high, toWorld(gy) + dy * OUT)
  mesh.rotation.y = Math.atan2(-dx, -dy)
  group.add(mesh)
}

function flat(picture: HTMLCanvasElement, wide: number, tall: number, track: Track): Mesh {
  const map = track(new CanvasTexture(picture))
  map.magFilter = NearestFilter
  map.colorSpace = SRGBColorSpace
  const material = track(new MeshLambertMaterial({ map, alphaTest: 0.5, side: 2 }))
  material.color.setScalar(GAIN)
  return new Mesh(track(new PlaneGeometry(wide, tall)), material)
}

export function hangBanner(group: Group, banner: BannerPlace, track: Track): void {
  const { x, z, lift, spot, high, title, text, cloth, pillar } = banner
  if (spot) hangPicture(group, paintPlaque(title, text), spot, [8.2, 4.1], lift + high, track)
  if (cloth) {
    const pennant = flat(paintBanner('', cloth), 2.5, 5, track)
    pennant.position.set(x - 3, lift + 6.2, z)
    group.add(pennant)
  }
  if (!pillar) return
  const column = new Mesh(
    track(new CylinderGeometry(0.9, 1.3, 7, 8)),
    track(new MeshLambertMaterial({ color: 0xe8c07d })),
  )
  column.position.set(x, lift + 3.5, z)
  group.add(column)
}
