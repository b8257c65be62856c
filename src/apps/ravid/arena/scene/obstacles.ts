// Builds the crates, walls and posts that players hide behind, and their shadows.
import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  DoubleSide,
  type Group,
  type Material,
  MeshBasicMaterial,
  MultiplyBlending,
} from 'three'
import { mulberry32 } from '#common/seeded.ts'
import { TONES } from '#games/world3d/evening.ts'
import { type Pieces, placeAt } from '#games/world3d/merge.ts'
import type { Pen } from '#games/world3d/painting.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import { ARENA_FLOOR, type ArenaBox, CRATE } from '../floor.ts'
import { type PaintedStone, stone } from './stone.ts'

/** The position of the evening sun. */
export const SUN = [-120, 60, -40] as const

export function addObstacles(pieces: Pieces, lit: PaintedStone): void {
  const wood = lit([256, 256], [1, 1], paintCrate)
  const block = lit([256, 256], [1, 1], stone(33, 24, 0.72))
  for (const box of ARENA_FLOOR.boxes)
    if (box.kind === 'crate') stackCrates(pieces, box, wood)
    else buildWall(pieces, box, block)
  for (const { x, z, r, h } of ARENA_FLOOR.posts)
    pieces
      .add(
        bricked(new CylinderGeometry(r, 1.08 * r, h, 20, 1, true), 2.5, h / 3),
        { color: '#ffffff', foot: 0.55, skin: block },
        placeAt(x, h / 2, z),
      )
      .add(new CylinderGeometry(1.35 * r, 1.2 * r, 0.5, 20), { color: TONES.stone }, placeAt(x, h + 0.25, z))
      .add(
        new CylinderGeometry(1.25 * r, 1.3 * r, 0.35, 20),
        { color: TONES.stoneDark, foot: 0.7 },
        placeAt(x, 0.17, z),
      )
}

/** Stacks crates, most of them a little crooked, as people would. */
function stackCrates(pieces: Pieces, { x0, z0, h }: ArenaBox, wood: Material): void {
  const x = x0 + CRATE / 2
  const z = z0 + CRATE / 2
  for (let y = 0; y < h - 0.01; y += CRATE) {
    const turn = ((Math.round(7 * x + 13 * z + y) % 5) - 2) * 0.012
    const foot = y ? 0.85 : 0.6
    pieces.add(
      new BoxGeometry(CRATE, CRATE, CRATE),
      { color: '#ffffff', foot, skin: wood },
      placeAt(x, y + CRATE / 2, z, turn),
    )
  }
}

function buildWall(pieces: Pieces, { x0, z0, x1, z1, h }: ArenaBox, block: Material): void {
  const wide = x1 - x0
  const deep = z1 - z0
  const box = new BoxGeometry(wide, h, deep)
  const normal = box.getAttribute('normal')
  const uv = box.getAttribute('uv')
  for (let corner = 0; corner < uv.count; corner++) {
    const across = Math.abs(normal.getX(corner)) > 0.5 ? deep : wide
    const up = Math.abs(normal.getY(corner)) > 0.5 ? deep : h
    uv.setXY(corner, (uv.getX(corner) * across) / 3, (uv.getY(corner) * up) / 3)
  }
  const at = (y: number) => placeAt((x0 + x1) / 2, y, (z0 + z1) / 2)
  pieces
    .add(box, { color: '#ffffff', foot: 0.6, skin: block }, at(h / 2))
    // A light edge on top makes the wall stand out against the sand.
    .add(new BoxGeometry(wide + 0.16, 0.14, deep + 0.16), { color: TONES.stone }, at(h + 0.02))
}

/** Repeats the picture this many times around and up, so that the stones are as large as those in the walls. */
function bricked(geometry: BufferGeometry, around: number, up: number): BufferGeometry {
  const uv = geometry.getAttribute('uv')
  for (let at = 0; at < uv.count; at++) uv.setXY(at, uv.getX(at) * around, uv.getY(at) * up)
  return geometry
}

/** Draws all shadows on the sand as one mesh, which darkens what lies below it. */
export function shadows(group: Group, track: Track): void {
  const quads = new Quads()
  const flat = Math.hypot(SUN[0], SUN[2])
  const sx = -SUN[0] / flat
  const sz = -SUN[2] / flat
  const dark = new Color('#9a7590')
  const end = new Color('#f2e6ea')
  const cast = (x0: number, x1: number, z0: number, z1: number, high: number) => {
    const long = Math.min(high * 1.9, 8)
    const y = 0.015
    // The shadow of a box consists of two surfaces. They begin at the two sides that face away from the sun.
    for (const [a, b] of [
      [
        [x0, z1],
        [x1, z1],
      ],
      [
        [x1, z1],
        [x1, z0],
      ],
    ] as const) {
      const far = ([x, z]: readonly [number, number]) => [x + sx * long, y, z + sz * long] as const
      quads.quad([a[0], y, a[1]], far(a), far(b), [b[0], y, b[1]], [0, 1, 0], undefined, [dark, end, end, dark])
    }
  }
  for (const { x0, x1, z0, z1, h } of ARENA_FLOOR.boxes) cast(x0, x1, z0, z1, h)
  for (const { x, z } of ARENA_FLOOR.posts) cast(x - 1, x + 1, z - 1, z + 1, 5)
  const material = new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    blending: MultiplyBlending,
    premultipliedAlpha: true,
    depthWrite: false,
    fog: false,
    side: DoubleSide,
  })
  addMesh(group, quads, track(material), track)
}

function paintCrate(pen: Pen): void {
  const next = mulberry32(5)
  pen.scale(2, 2)
  pen.fillStyle = '#7a5332'
  pen.fillRect(0, 0, 128, 128)
  for (let plank = 0; plank < 6; plank++) {
    pen.fillStyle = `hsl(28 ${38 + 10 * next()}% ${40 + 8 * next()}%)`
    pen.fillRect(0, (plank * 128) / 6 + 1, 128, 128 / 6 - 2)
    pen.fillStyle = 'rgb(60 30 14 / 0.2)'
    for (let grain = 0; grain < 5; grain++)
      pen.fillRect(next() * 90, (plank * 128) / 6 + 3 + next() * 15, 20 + next() * 40, 1)
  }
  pen.strokeStyle = '#5b3a20'
  pen.lineWidth = 10
  pen.beginPath()
  pen.moveTo(6, 122)
  pen.lineTo(122, 6)
  pen.stroke()
  pen.strokeRect(5, 5, 118, 118)
  pen.strokeStyle = 'rgb(255 214 160 / 0.22)'
  pen.lineWidth = 1.5
  pen.strokeRect(1, 1, 126, 126)
}
