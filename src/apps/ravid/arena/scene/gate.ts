// The gate in the wall, and the grille that shuts it.
import { BoxGeometry, DoubleSide, Mesh, MeshBasicMaterial, MeshLambertMaterial, PlaneGeometry } from 'three'
import { TONES } from '#games/world3d/evening.ts'
import { lying, type Pieces, placeAt } from '#games/world3d/merge.ts'
import { paintedTexture } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'
import { ARENA_FLOOR_RADIUS } from '../floor.ts'
import { type PaintedStone, stone } from './stone.ts'

export function gate(pieces: Pieces, lit: PaintedStone, track: Track): void {
  const pillar = lit([256, 256], [1, 2], stone(33, 24, 0.7))
  for (const x of [-4.1, 4.1]) {
    pieces.add(
      new BoxGeometry(1.2, 7.6, 1.6),
      { color: '#ffffff', foot: 0.6, skin: pillar },
      placeAt(x, 3.8, Math.sqrt(ARENA_FLOOR_RADIUS ** 2 - 16.8)),
    )
    pieces.add(
      new BoxGeometry(1.6, 0.4, 2),
      { color: TONES.stone },
      placeAt(x, 7.7, Math.sqrt(ARENA_FLOOR_RADIUS ** 2 - 16.8)),
    )
  }
  pieces.add(lying(new PlaneGeometry(7, 8)), { color: '#a98058' }, placeAt(0, 0.01, 43.5))
  const dark = track(
    paintedTexture(64, 64, (pen) => {
      const deep = pen.createLinearGradient(0, 0, 0, 64)
      deep.addColorStop(0, '#120c16')
      deep.addColorStop(1, '#5b3444')
      pen.fillStyle = deep
      pen.fillRect(0, 0, 64, 64)
    }),
  )
  pieces.add(new PlaneGeometry(8, 6.5), track(new MeshBasicMaterial({ map: dark })), placeAt(0, 3.25, 47.4, Math.PI))
}

export function portcullis(track: Track): Mesh {
  const bars = track(
    paintedTexture(256, 256, (pen) => {
      pen.fillStyle = '#4a4250'
      for (let bar = 12; bar < 256; bar += 32) pen.fillRect(bar, 0, 8, 256)
      for (let bar = 20; bar < 256; bar += 64) pen.fillRect(0, bar, 256, 8)
    }),
  )
  const mesh = new Mesh(
    track(new PlaneGeometry(7, 6)),
    track(new MeshLambertMaterial({ map: bars, alphaTest: 0.5, side: DoubleSide })),
  )
  mesh.position.set(0, 3, Math.sqrt(ARENA_FLOOR_RADIUS ** 2 - 12.25) + 0.3)
  return mesh
}
