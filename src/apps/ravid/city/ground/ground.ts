// Builds the ground of the city and the sand around it. A painted map of the whole city gives the ground its colours
// and shadows. It looks blurred from near by, so a shader adds details.
import { Color, type DataTexture, Float32BufferAttribute, Group, Mesh, MeshLambertMaterial, RingGeometry } from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { lying } from '#games/world3d/merge.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../../layout/layout.ts'
import { addDetail, DUNES, withSpots } from './detail.ts'
import { groundMap } from './map.ts'

/** How far the map goes beyond the city. */
const BEYOND = 17

export async function ground(layout: OasisLayout, detail: DataTexture, track: Track, breathe: Breathe): Promise<Group> {
  const half = layout.edge + BEYOND
  const material = track(new MeshLambertMaterial({ map: track(await groundMap(layout, half, breathe)) }))
  const bare = layout.buildings.find(({ lot }) => lot)
  addDetail(material, layout.edge, [bare?.cx ?? 1e6, bare?.cz ?? 1e6], detail)
  await breathe()
  const square = new Quads()
  square.flat(-half, -half, half, half, 0)
  const group = new Group().add(desert(half, track))
  addMesh(group, square, material, track)
  await breathe()
  return group
}

/** Builds the sand around the city. It fades into the sky, so that its round edge can't be seen from above. */
function desert(half: number, track: Track): Mesh {
  const ring = track(lying(new RingGeometry(half, 1200, 64, 12)))
  const position = ring.getAttribute('position')
  // Give the ring of sand a square hole, which the map fills.
  for (let at = 0; at < position.count; at++) {
    const x = position.getX(at)
    const z = position.getZ(at)
    const out = Math.hypot(x, z)
    const border = (half * out) / Math.max(Math.abs(x), Math.abs(z))
    const far = border + ((out - half) / (1200 - half)) * (1200 - border)
    position.setXYZ(at, (x / out) * far, 0, (z / out) * far)
  }
  const sand = new Color(TONES.sand)
  const tones: number[] = []
  for (let at = 0; at < position.count; at++) {
    const out = Math.hypot(position.getX(at), position.getZ(at))
    tones.push(sand.r, sand.g, sand.b, Math.min(1, Math.max(0, (1150 - out) / 650)))
  }
  ring.setAttribute('color', new Float32BufferAttribute(tones, 4))
  const material = track(new MeshLambertMaterial({ vertexColors: true, transparent: true, depthWrite: false }))
  withSpots(material, { before: DUNES, at: 'color_fragment', code: 'diffuseColor.rgb *= dunes(vSpot);' })
  const mesh = new Mesh(ring, material)
  mesh.renderOrder = -0.5
  return mesh
}
