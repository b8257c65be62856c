// Draws the ring that players must stay inside: a wall of storm, its line on the sand, and the circle that it is
// closing to.
import { CylinderGeometry, DoubleSide, Group, Mesh, MeshBasicMaterial, RepeatWrapping, RingGeometry } from 'three'
import { lying } from '#games/world3d/merge.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'
import type { RingCircle } from '../ring.ts'

export function closingRing(track: Track) {
  const storm = track(
    paintedTexture(
      64,
      256,
      (pen, width, height) => {
        const rise = pen.createLinearGradient(0, 0, 0, height)
        rise.addColorStop(0, 'rgb(150 90 255 / 0)')
        rise.addColorStop(0.55, 'rgb(150 90 255 / 0.08)')
        rise.addColorStop(0.86, 'rgb(158 96 255 / 0.26)')
        rise.addColorStop(1, 'rgb(190 130 255 / 0.75)')
        pen.fillStyle = rise
        pen.fillRect(0, 0, width, height)
        pen.fillStyle = 'rgb(226 200 255 / 0.12)'
        for (let band = 0; band < width; band += 16) pen.fillRect(band, height * 0.25, 5, height)
      },
      { repeat: [40, 1] },
    ),
  )
  storm.wrapS = RepeatWrapping
  const wall = new Mesh(
    track(new CylinderGeometry(1, 1, 24, 96, 1, true)),
    track(
      new MeshBasicMaterial({
        map: storm,
        transparent: true,
        side: DoubleSide,
        forceSinglePass: true,
        depthWrite: false,
        fog: false,
      }),
    ),
  )
  wall.position.y = 12
  wall.renderOrder = 2
  const line = (color: string, opacity: number, y: number) => {
    const mesh = new Mesh(
      track(lying(new RingGeometry(0.992, 1, 96))),
      track(new MeshBasicMaterial({ color, transparent: true, opacity, depthWrite: false })),
    )
    mesh.position.y = y
    return mesh
  }
  const now = line('#c8a0ff', 0.95, 0.04)
  const next = line('#ffffff', 0.7, 0.05)
  const all = [wall, now, next]
  for (const mesh of all) mesh.visible = false
  const put = (mesh: Mesh, ring: RingCircle | null) => {
    mesh.visible = ring !== null && ring.r > 0.05
    if (!ring) return
    mesh.position.setX(ring.cx).setZ(ring.cz)
    mesh.scale.set(ring.r, 1, ring.r)
  }
  return {
    group: new Group().add(...all),
    show(ring: RingCircle | null, to: RingCircle | null) {
      put(wall, ring)
      put(now, ring)
      put(next, ring && to && Math.abs(to.r - ring.r) > 0.2 ? to : null)
    },
    tick(time: number) {
      storm.offset.x = (time / 9000) % 1
    },
  }
}
