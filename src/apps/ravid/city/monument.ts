// The middle of the city: the monument to the chain's first block, on its island in the ring of water.
import {
  BoxGeometry,
  CircleGeometry,
  CylinderGeometry,
  type Group,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
} from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { lying, Pieces, placeAt } from '#games/world3d/merge.ts'
import { paintedTexture, UI_FONT } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

export async function monument(track: Track, breathe: Breathe): Promise<Group> {
  const stone = { color: TONES.stone, foot: 0.72 }
  const pieces = new Pieces(track)
    .add(lying(new RingGeometry(10.5, 11.2, 72)), { color: TONES.stone }, placeAt(0, 0.14, 0))
    .add(lying(new RingGeometry(3.8, 4.5, 48)), { color: TONES.stone }, placeAt(0, 0.14, 0))
    .add(lying(new CircleGeometry(3.8, 40)), { color: TONES.plaza }, placeAt(0, 0.12, 0))
    // The outer side of the larger stone ring. Without it, the ring would seem to float.
    .add(new CylinderGeometry(11.2, 11.2, 0.14, 72, 1, true), { color: TONES.stoneDark }, placeAt(0, 0.07, 0))
    .add(new BoxGeometry(4.4, 0.7, 4.4), stone, placeAt(0, 0.35, 0))
    // The shaft is brightest at its foot, as if lamps around the plinth lit it.
    .add(
      new CylinderGeometry(0.62, 1.32, 10, 4, 6),
      { color: TONES.stone, foot: 2.1, low: '#ffd3a0' },
      placeAt(0, 5.7, 0, Math.PI / 4),
    )
    .add(
      new CylinderGeometry(0, 0.88, 1.5, 4),
      { color: '#ffd27a', glows: true, foot: 0.7 },
      placeAt(0, 11.45, 0, Math.PI / 4),
    )
    .add(new BoxGeometry(2.9, 1.2, 0.24), stone, placeAt(0, 1.3, 1.72))
    .add(new BoxGeometry(2.9, 1.2, 0.24), stone, placeAt(0, 1.3, -1.72))
  const words = paintedTexture(512, 192, (pen, width, height) => {
    pen.fillStyle = TONES.ink
    pen.fillRect(0, 0, width, height)
    pen.strokeStyle = TONES.gold
    pen.lineWidth = 3
    pen.strokeRect(6, 6, width - 12, height - 12)
    pen.textAlign = 'center'
    for (const [text, font, y, color] of [
      ['GENESIS', `700 64px ${UI_FONT}`, 74, '#ffe6ae'],
      ['where the chain began', `400 28px ${UI_FONT}`, 128, '#f2d9b4'],
      ['block 0 · 3 January 2009', `400 22px ${UI_FONT}`, 160, '#d9b98f'],
    ] as const) {
      pen.font = font
      pen.fillStyle = color
      pen.fillText(text, width / 2, y)
    }
  })
  await breathe()
  const plaque = track(new MeshBasicMaterial({ map: track(words) }))
  pieces
    .add(new PlaneGeometry(2.7, 1.0125), plaque, placeAt(0, 1.3, 1.845))
    .add(new PlaneGeometry(2.7, 1.0125), plaque, placeAt(0, 1.3, -1.845, Math.PI))
  return pieces.groupSlowly(breathe)
}
