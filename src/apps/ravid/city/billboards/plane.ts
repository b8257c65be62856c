import {
  BoxGeometry,
  CylinderGeometry,
  type Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  type Texture,
} from 'three'
import { TONES } from '#games/world3d/evening.ts'
import { Pieces, placeAt } from '#games/world3d/merge.ts'
import type { Track } from '#games/world3d/track.ts'

export interface Plane {
  body: Group
  propeller: Object3D
  /** Both sides of the cloth that the plane tows. */
  banners: readonly Mesh[]
}

/** Builds a plane with its nose towards +z. */
export function plane(cloth: Texture, track: Track): Plane {
  const cream = { color: '#f4e6cb' }
  const red = { color: '#c8473a' }
  const iron = { color: TONES.iron }
  const body = new Pieces(track)
    .add(new CylinderGeometry(0.55, 0.42, 6.2, 10).rotateX(Math.PI / 2), cream, placeAt(0, 0, 0))
    .add(new BoxGeometry(9.5, 0.16, 1.5), cream, placeAt(0, 0.25, 0.6))
    .add(new BoxGeometry(3.4, 0.12, 0.9), red, placeAt(0, 0.25, -2.8))
    .add(new BoxGeometry(0.12, 1.4, 1.1), red, placeAt(0, 0.85, -2.8))
    // The line to the banner.
    .add(new BoxGeometry(0.06, 0.06, 9.2).rotateX(-0.205), iron, placeAt(0, -0.94, -7.5))
    .group()
  const painted = track(new MeshBasicMaterial({ map: cloth }))
  const shape = track(new PlaneGeometry(30, 3.75))
  const banners = [-1, 1].map((side) => {
    const banner = new Mesh(shape, painted)
    banner.position.set(0.02 * side, -1.875, -27)
    banner.rotation.y = (side * Math.PI) / 2
    return banner
  })
  const blade = track(new BoxGeometry(2.2, 0.16, 0.06))
  const propeller = new Mesh(blade, track(new MeshBasicMaterial({ color: TONES.iron })))
  propeller.position.z = 3.2
  return { body: body.add(propeller, ...banners), propeller, banners }
}
