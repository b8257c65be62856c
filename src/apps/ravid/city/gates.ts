// The four gates out of the city, each with a veil of light in the colour of the world behind it.
import { AdditiveBlending, BoxGeometry, Color, DoubleSide, Group, Mesh, MeshBasicMaterial, PlaneGeometry } from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { Pieces, placeAt } from '#games/world3d/merge.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../layout/layout.ts'
import type { Moving } from './moving.ts'
import { gateHue } from './signs.ts'

export async function gates(layout: OasisLayout, track: Track, breathe: Breathe): Promise<Moving> {
  const stone = new Pieces(track)
  const portals: MeshBasicMaterial[] = []
  const group = new Group()
  const light = track(new PlaneGeometry(8.4, 8.8))
  for (const gate of layout.gates) {
    const { x, z, nx, nz } = gate
    const turn = Math.atan2(nx, nz)
    const place = (across: number, y: number) => placeAt(x + nz * across, y, z + nx * across, turn)
    for (const side of [-5, 5]) {
      stone
        .add(new BoxGeometry(1.6, 9, 1.6), { color: TONES.stone, foot: 0.55 }, place(side, 4.5))
        .add(new BoxGeometry(1.9, 0.5, 1.9), { color: TONES.stoneDark }, place(side, 0.25))
        .add(new BoxGeometry(1.9, 0.35, 1.9), { color: TONES.plaza }, place(side, 8.8))
        .add(new BoxGeometry(0.5, 0.9, 2.1), { color: TONES.lamp, glows: true, foot: 0.8 }, place(side, 5.4))
    }
    stone
      .add(new BoxGeometry(11.6, 1.8, 1.6), { color: TONES.stone, foot: 0.8 }, place(0, 9.9))
      .add(new BoxGeometry(12.2, 0.3, 2.1), { color: TONES.plaza }, place(0, 10.95))
    const veil = track(
      new MeshBasicMaterial({
        color: new Color().setHSL(gateHue(gate) / 360, 0.8, 0.6),
        transparent: true,
        opacity: 0.22,
        side: DoubleSide,
        blending: AdditiveBlending,
        depthWrite: false,
        // Otherwise the veil would be drawn twice, once for each side.
        forceSinglePass: true,
      }),
    )
    portals.push(veil)
    const portal = new Mesh(light, veil)
    portal.position.set(x, 4.5, z)
    portal.rotation.y = turn
    group.add(portal)
  }
  group.add(await stone.groupSlowly(breathe))
  return {
    group,
    tick(time) {
      portals.forEach((veil, k) => {
        veil.opacity = 0.16 + 0.07 * Math.sin(time / 700 + k)
      })
    },
  }
}
