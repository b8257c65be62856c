// A wall of a building, and what to put on it or in front of it: boards, blocks, doors, paths.
import { hexRgb, type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import type { Point3, StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import type { Surface } from '../mesh/surfaces.ts'
import type { Obstacles } from '../scene/obstacles.ts'

/** Places on a wall are measured from its left end, as seen from outside. */
export interface Wall {
  readonly builder: StreetMeshBuilder
  readonly obstacles: Obstacles
  readonly long: number
  readonly high: number
  readonly toLotEdge: number
  readonly worn: (rgb: Rgb) => Rgb
  readonly hash: number
  /** Whether the building is of light density. Drawings of such homes and workshops have hardly any windows. */
  readonly isLow: boolean
  /** Whether the building is from before the 1950s. */
  readonly isOld: boolean
  readonly at: (along: number, up: number, out: number) => Point3
}

type Sheet = readonly [from: number, to: number, low: number, high: number, out: number]

export function board(
  wall: Wall,
  [from, to, low, high, out]: Sheet,
  rgb: Rgb,
  surface: Surface = 'plain',
  glows = false,
): void {
  const { builder, at, worn } = wall
  builder.surface = surface
  const corners = [at(from, low, out), at(to, low, out), at(to, high, out), at(from, high, out)] as const
  builder.quad(glows ? 'glow' : 'decal', ...corners, glows ? rgb : worn(rgb))
}

export function block(
  { builder, at, worn }: Wall,
  from: Point3,
  to: Point3,
  rgb: Rgb,
  surface: Surface = 'plain',
): void {
  builder.surface = surface
  builder.box(at(...from), at(...to), worn(rgb), worn(shadeRgb(rgb, 1.12)))
}

export const oneOf = (list: readonly Rgb[], hash: number): Rgb => list[hash % list.length] ?? [90, 70, 60]
export const DOORS = ['#6a3a2c', '#2f4a5c', '#3f5a3c', '#7a2f34', '#4a4038', '#c9a24a'].map(hexRgb)
export const SIGNS = ['#a83a34', '#2f5f8a', '#3f7a52', '#c08a2c', '#5a4a7a', '#34383f', '#c8603a'].map(hexRgb)
export const FRAME = hexRgb('#e6dfce')
export const STONE = hexRgb('#b9b2a4')
export const PATH = hexRgb('#c4baa6')
export const GLASS = hexRgb('#3c4a58')
export const LAMP = hexRgb('#ffe2a0')

export function door(wall: Wall, middle: number, wide: number, high: number, out = 0.06): void {
  const half = wide / 2
  board(wall, [middle - half - 0.16, middle + half + 0.16, 0.2, high + 0.18, out], FRAME)
  board(wall, [middle - half, middle + half, 0.2, high, out + 0.02], oneOf(DOORS, wall.hash), 'boards')
  board(wall, [middle - half + 0.15, middle + half - 0.15, high * 0.58, high - 0.2, out + 0.04], GLASS, 'window')
  block(wall, [middle - half - 0.3, 0, 0], [middle + half + 0.3, 0.2, 0.6], STONE, 'slabs')
}

/** A path from the wall to the edge of the lot. */
export function path({ builder, at, toLotEdge, worn }: Wall, middle: number, wide: number): void {
  if (toLotEdge < 0.8) return
  const half = wide / 2
  builder.surface = 'slabs'
  const corners = [
    at(middle - half, 0.02, toLotEdge),
    at(middle + half, 0.02, toLotEdge),
    at(middle + half, 0.02, 0),
    at(middle - half, 0.02, 0),
  ] as const
  builder.quad('decal', ...corners, worn(PATH))
}
