// Eight fires on the wall, and their light.
import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  type Group,
  Mesh,
  MeshBasicMaterial,
  PointLight,
  Points,
  PointsMaterial,
} from 'three'
import { Pieces, placeAt } from '#games/world3d/merge.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

export function braziers(group: Group, track: Track): Mesh[] {
  const bowls = new Pieces(track)
  const fire = track(
    new MeshBasicMaterial({
      vertexColors: true,
      transparent: true,
      opacity: 0.9,
      blending: AdditiveBlending,
      depthWrite: false,
      fog: false,
    }),
  )
  const cone = track(new ConeGeometry(0.55, 2.2, 9, 4, true))
  cone.translate(0, 0.8, 0)
  const tones: number[] = []
  const low = new Color('#fff0b8')
  const tip = new Color('#ff5a1e')
  const points = cone.getAttribute('position')
  for (let corner = 0; corner < points.count; corner++) {
    const up = (points.getY(corner) + 0.3) / 2.2
    tones.push(
      ...low
        .clone()
        .lerp(tip, Math.min(1, up * 1.3))
        .toArray(),
    )
  }
  cone.setAttribute('color', new Float32BufferAttribute(tones, 3))
  const flames: Mesh[] = []
  for (let i = 0; i < 8; i++) {
    const angle = (i / 8) * Math.PI * 2 + Math.PI / 8
    const x = Math.sin(angle) * 41.4
    const z = Math.cos(angle) * 41.4
    bowls
      .add(new CylinderGeometry(0.62, 0.3, 0.45, 12), { color: '#4a3830' }, placeAt(x, 7.4, z))
      .add(new CylinderGeometry(0.1, 0.16, 1.3, 8), { color: '#4a3830' }, placeAt(x, 6.6, z))
    const flame = new Mesh(cone, fire)
    flame.position.set(x, 7.7, z)
    group.add(flame)
    flames.push(flame)
    if (i % 2) continue
    const light = new PointLight('#ffa860', 40, 46, 1.4)
    light.position.set(x * 0.96, 8.6, z * 0.96)
    group.add(light)
  }
  group.add(bowls.group(), halos(flames, track))
  return flames
}

/** Makes the glow around all eight fires, as one object. */
function halos(flames: readonly Mesh[], track: Track): Points {
  const glow = track(
    paintedTexture(128, 128, (pen) => {
      const soft = pen.createRadialGradient(64, 64, 0, 64, 64, 64)
      soft.addColorStop(0, 'rgb(255 190 110 / 0.85)')
      soft.addColorStop(0.25, 'rgb(255 140 60 / 0.32)')
      soft.addColorStop(1, 'rgb(255 110 40 / 0)')
      pen.fillStyle = soft
      pen.fillRect(0, 0, 128, 128)
    }),
  )
  const spots = track(new BufferGeometry())
  const places = flames.flatMap(({ position }) => [position.x, position.y + 0.6, position.z])
  spots.setAttribute('position', new Float32BufferAttribute(places, 3))
  return new Points(
    spots,
    track(
      new PointsMaterial({
        map: glow,
        size: 7,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
        fog: false,
      }),
    ),
  )
}
