// The colours of ground, water, roads, trees and traffic on painted pictures. The ground, roads and trees in the
// streets have the same colours.
import type { GroundLook, TreeKind } from '../map/ground/looks.ts'
import { hexRgb, type Rgb } from '../map/sprites/colours.ts'

/** A colour, and the darker and lighter specks on it. */
export interface Cover {
  readonly base: Rgb
  readonly dark: Rgb
  readonly light: Rgb
}

const cover = (base: string, dark: string, light: string): Cover => ({
  base: hexRgb(base),
  dark: hexRgb(dark),
  light: hexRgb(light),
})

export const GROUND_COVERS: Readonly<Record<GroundLook, Cover>> = {
  grass: cover('#6c9a42', '#5e8a37', '#7cab4e'),
  lush: cover('#4d8a37', '#417a2f', '#5b9b43'),
  dry: cover('#a99a5a', '#98894e', '#b8a967'),
  sand: cover('#d4c28c', '#c4b07a', '#e1d3a0'),
  snow: cover('#e4ebf0', '#d0dae2', '#f4f8fa'),
  mud: cover('#7b6a48', '#6b5b3d', '#8a7955'),
}
export const WATER_COLOURS = cover('#2e6a9b', '#24598a', '#5d99c8')

export interface RoadSurface {
  readonly road: Rgb
  /** The kerb; in the streets, the whole pavement. */
  readonly edge: Rgb
  readonly line: Rgb
  /** Lines beside the lanes. */
  readonly mark?: Rgb
}

const surface = (road: string, edge: string, line: string, mark?: string): RoadSurface => ({
  road: hexRgb(road),
  edge: hexRgb(edge),
  line: hexRgb(line),
  ...(mark && { mark: hexRgb(mark) }),
})

export const ROAD_SURFACES = {
  dirt: surface('#9a7a54', '#86683f', '#7c5f3b'),
  brick: surface('#9c5b45', '#b7aa94', '#7d4434'),
  asphalt: surface('#505257', '#a3a19b', '#d9c55a'),
  modern: surface('#3e4045', '#b4b2ad', '#ecebe6', '#ecebe6'),
} as const
export type RoadStyle = keyof typeof ROAD_SURFACES

interface TreeLook {
  readonly leaf: string
  readonly dark: string
  readonly light: string
  readonly trunk: string
  /** In pixels. */
  readonly tall: number
  readonly shape: 'round' | 'cone' | 'palm' | 'bush'
}

const treeLook = (
  shape: TreeLook['shape'],
  tall: number,
  [leaf, dark, light, trunk]: readonly [leaf: string, dark: string, light: string, trunk: string],
): TreeLook => ({ shape, tall, leaf, dark, light, trunk })

export const TREE_KINDS: Readonly<Record<TreeKind, TreeLook>> = {
  broad: treeLook('round', 30, ['#3f7d34', '#2e6227', '#5c9a45', '#5a3f26']),
  pine: treeLook('cone', 36, ['#2d5e36', '#214829', '#3f7845', '#4d3520']),
  // Here, the light colour is the snow on the tree.
  snowpine: treeLook('cone', 34, ['#2c5640', '#1f4030', '#eef4f8', '#4d3520']),
  palm: treeLook('palm', 34, ['#4c9a3a', '#357a2a', '#6cb850', '#8b6a43']),
  mangrove: treeLook('round', 24, ['#3d6e3a', '#2c552b', '#548a4c', '#5a4630']),
  scrub: treeLook('bush', 12, ['#7d8a4a', '#626e38', '#97a35e', '#5a4630']),
}

/** By era. */
export const CAR_COLOURS: readonly (readonly string[])[] = [
  ['#5a3d26', '#6b4a2e', '#7a5636', '#4a3524'],
  ['#1f2124', '#3a3d42', '#5a2226', '#2c4030'],
  ['#e8c9a0', '#a8cfc4', '#e0a8a0', '#b8c8e0', '#e6e0c0'],
  ['#e9ecef', '#2b2f36', '#b8bec6', '#c0392b', '#3567a8'],
]
export const WALKER_COLOURS: readonly (readonly string[])[] = [
  ['#4a3f36', '#5b4636', '#2f2f37', '#6c5a48'],
  ['#3b4250', '#6a4a3a', '#57604c', '#8a7a62'],
  ['#c86a5a', '#5f8fb0', '#d8b86a', '#7a9a70'],
  ['#3567a8', '#c0392b', '#e9ecef', '#2b9a6b'],
]
export const SKIN_TONES = ['#f1c49d', '#dda47a', '#b97b51', '#7d5034'] as const
