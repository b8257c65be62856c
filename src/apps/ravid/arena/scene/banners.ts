// Hangs banners in the colours of the city's districts on the inside of the wall.
import { type Group, MeshLambertMaterial } from 'three'
import { paintedTexture } from '#games/world3d/painting.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import { OASIS_DISTRICTS } from '../../layout/places.ts'
import { ARENA_FLOOR_RADIUS, ARENA_GATE_WIDTH } from '../floor.ts'

/** Adds all banners as one mesh. Its texture contains seven banners, one for each district. */
export function banners(group: Group, track: Track): void {
  const cloths = track(
    paintedTexture(7 * 128, 320, (pen) => {
      OASIS_DISTRICTS.forEach(({ hue }, k) => {
        pen.save()
        pen.translate(k * 128, 0)
        pen.beginPath()
        pen.moveTo(4, 0)
        pen.lineTo(124, 0)
        pen.lineTo(124, 262)
        pen.lineTo(64, 318)
        pen.lineTo(4, 262)
        pen.clip()
        const cloth = pen.createLinearGradient(0, 0, 128, 0)
        for (const [stop, light] of [
          [0, 34],
          [0.3, 44],
          [0.55, 35],
          [0.8, 46],
          [1, 33],
        ] as const)
          cloth.addColorStop(stop, `hsl(${hue} 58% ${light}%)`)
        pen.fillStyle = cloth
        pen.fillRect(0, 0, 128, 320)
        pen.fillStyle = `hsl(${hue} 70% 66%)`
        pen.fillRect(14, 0, 7, 320)
        pen.fillRect(107, 0, 7, 320)
        pen.strokeStyle = `hsl(${hue} 80% 78%)`
        pen.lineWidth = 9
        pen.beginPath()
        pen.arc(64, 128, 27, 0, Math.PI * 2)
        pen.stroke()
        pen.restore()
      })
    }),
  )
  const quads = new Quads()
  for (let i = 0; i < 20; i++) {
    const angle = (i / 20) * Math.PI * 2 + Math.PI / 20
    const fromGate = Math.abs(Math.atan2(Math.sin(angle), Math.cos(angle)))
    if (fromGate < Math.asin(ARENA_GATE_WIDTH / 2 / ARENA_FLOOR_RADIUS) + 0.12) continue
    const x = Math.sin(angle)
    const z = Math.cos(angle)
    const u = (i % 7) / 7
    quads.board([x * (ARENA_FLOOR_RADIUS - 0.2), 3.1, z * (ARENA_FLOOR_RADIUS - 0.2)], [-x, -z], 1.8, 4.5, [
      [u, 0],
      [u + 1 / 7, 0],
      [u + 1 / 7, 1],
      [u, 1],
    ])
  }
  addMesh(group, quads, track(new MeshLambertMaterial({ map: cloths, alphaTest: 0.5, emissive: 0x33241f })), track)
}
