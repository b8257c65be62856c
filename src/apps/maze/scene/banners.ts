// Builds plaques about milestones and miners, flags of known mining pools, and the pillars next to some plaques.
import {
  CanvasTexture,
  Color,
  type Group,
  type Material,
  Mesh,
  MeshLambertMaterial,
  NearestFilter,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import { CELL_SIZE, toWorld, WALL_HEIGHT } from '../layout/ground/grid.ts'
import type { BannerPlace, WallSpot } from '../layout/types.ts'
import { paintBanner, paintPlaque } from './painted.ts'

const GAIN = 1.6
const OUT = 4.93
/** The parts of a pillar from the floor up: how wide each one is, and how high it reaches. */
const PILLAR = [
  { wide: 2.4, top: 0.9 },
  { wide: 1.6, top: WALL_HEIGHT - 0.7 },
  { wide: 2.4, top: WALL_HEIGHT },
] as const
const GILDED = new Color(1.9, 1.45, 0.8)

/** Hangs a picture on a wall, facing the room. `high` is the height of its middle in the world. */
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

/** Adds a pillar on each side of the plaque, close to its wall, so that nobody runs into them. */
function addPillars(stone: Quads, { gx, gy, dx, dy }: WallSpot, lift: number): void {
  for (const side of [-1, 1]) {
    const x = toWorld(gx) + (dx + side * dy) * (CELL_SIZE / 2)
    const z = toWorld(gy) + (dy + side * dx) * (CELL_SIZE / 2)
    let foot = 0
    for (const { wide, top } of PILLAR) {
      const half = wide / 2
      stone.block(x - half, lift + foot, z - half, x + half, lift + top, z + half, GILDED)
      foot = top
    }
  }
}

/** `stone` returns the material for the pillars. */
export function hangBanner(group: Group, banner: BannerPlace, stone: () => Material, track: Track): void {
  const { x, z, lift, spot, high, title, text, cloth, pillar } = banner
  if (spot) hangPicture(group, paintPlaque(title, text), spot, [8.2, 4.1], lift + high, track)
  if (cloth) {
    const pennant = flat(paintBanner('', cloth), 2.5, 5, track)
    pennant.position.set(x - 3, lift + 6.2, z)
    group.add(pennant)
  }
  if (!pillar || !spot) return
  const pillars = new Quads()
  addPillars(pillars, spot, lift)
  addMesh(group, pillars, stone(), track)
}
