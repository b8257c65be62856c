// How a district's land shapes the slope: its colours, its name, and what stands on it.
import { type District, hasVoid, titleCase } from '../land/district.ts'
import type { FeatureKind } from './features.ts'

/** What the slope needs to know about a district; null for a district that has not been read. */
export type LandBelow = Pick<District, 'biome' | 'elevation' | 'underwater' | 'settlementTier' | 'landmarks'> | null

type Mix = readonly (readonly [FeatureKind, weight: number])[]

interface Ground {
  readonly snow: string
  readonly speck: string
  /** About how many things stand in a column near Genesis. Columns further down have more. */
  readonly count: number
  /** Keep the order. A random number picks from this list, so another order would make another course. */
  readonly mix: Mix
}

export const GROUNDS = {
  pine: {
    snow: '#f1f4f1',
    speck: '#dfe6e0',
    count: 8,
    mix: [
      ['pine', 5],
      ['snowpine', 4],
      ['rock', 1],
      ['stump', 1],
    ],
  },
  broad: {
    snow: '#f0f3ec',
    speck: '#dde4d6',
    count: 7,
    mix: [
      ['oak', 6],
      ['pine', 2],
      ['bush', 2],
      ['stump', 1],
    ],
  },
  jungle: {
    snow: '#eef2e4',
    speck: '#d8e2c8',
    count: 7,
    mix: [
      ['palm', 5],
      ['oak', 3],
      ['bush', 3],
    ],
  },
  grass: {
    snow: '#eef1e5',
    speck: '#dce3cd',
    count: 4,
    mix: [
      ['bush', 3],
      ['rock', 2],
      ['oak', 2],
    ],
  },
  savanna: {
    snow: '#f1eedd',
    speck: '#e1dcc0',
    count: 4,
    mix: [
      ['acacia', 3],
      ['bush', 2],
      ['rock', 1],
    ],
  },
  hot: {
    snow: '#f1e8cf',
    speck: '#e3d6b2',
    count: 4,
    mix: [
      ['cactus', 4],
      ['rock', 2],
      ['boulder', 1],
      ['dune', 3],
    ],
  },
  cold: {
    snow: '#efebe0',
    speck: '#ddd7c6',
    count: 4,
    mix: [
      ['rock', 3],
      ['boulder', 1],
      ['dune', 2],
      ['dead', 2],
    ],
  },
  ice: {
    snow: '#e6f1f9',
    speck: '#cfe3f1',
    count: 4,
    mix: [
      ['iceblock', 3],
      ['crevasse', 2],
      ['snowmound', 2],
      ['iceberg', 1],
    ],
  },
  tundra: {
    snow: '#eceeea',
    speck: '#d9ddd6',
    count: 4,
    mix: [
      ['rock', 3],
      ['snowmound', 3],
      ['reeds', 1],
      ['dead', 2],
    ],
  },
  wet: {
    snow: '#e9eee6',
    speck: '#d3ddd0',
    count: 5,
    mix: [
      ['reeds', 3],
      ['pool', 3],
      ['dead', 2],
      ['hole', 1],
    ],
  },
  sea: {
    snow: '#dcebf5',
    speck: '#c3dbed',
    count: 6,
    mix: [
      ['hole', 5],
      ['iceblock', 3],
      ['iceberg', 3],
      ['ridge', 2],
      ['snowmound', 2],
    ],
  },
  alpine: {
    snow: '#f7f8fa',
    speck: '#e2e5ea',
    count: 5,
    mix: [
      ['boulder', 3],
      ['rock', 3],
      ['snowpine', 2],
      ['mogul', 3],
    ],
  },
  void: { snow: '#ebe7dd', speck: '#dcd6c8', count: 0, mix: [] },
  unknown: {
    snow: '#eef0f3',
    speck: '#dde1e6',
    count: 4,
    mix: [
      ['snowpine', 2],
      ['rock', 2],
      ['mogul', 1],
    ],
  },
} as const satisfies Readonly<Record<string, Ground>>

export type GroundGroup = keyof typeof GROUNDS

const BIOMES: Partial<Record<GroundGroup, readonly string[]>> = {
  pine: ['taiga', 'boreal forest'],
  broad: ['deciduous forest', 'temperate rainforest', 'broadleaf forest', 'woodland'],
  jungle: ['rainforest', 'dry jungle', 'mangrove'],
  grass: ['grassland', 'steppe', 'scrubland'],
  savanna: ['savanna'],
  hot: ['desert', 'dune sea', 'badlands'],
  cold: ['cold desert'],
  ice: ['glacier', 'ice field', 'frozen sea'],
  tundra: ['tundra', 'frozen marsh'],
  wet: ['bog', 'wetland', 'swamp'],
}
const GROUP_OF: ReadonlyMap<string, GroundGroup> = new Map(
  Object.entries(BIOMES).flatMap(([group, biomes]) => biomes.map((biome) => [biome, group as GroundGroup] as const)),
)

export function groundGroup(land: LandBelow): GroundGroup {
  if (!land) return 'unknown'
  if (land.underwater) return 'sea'
  if (hasVoid(land)) return 'void'
  if (land.elevation === 'alpine') return 'alpine'
  return GROUP_OF.get(land.biome ?? '') ?? 'grass'
}

export const hasRuins = (land: LandBelow): boolean => land?.landmarks.some(({ kind }) => kind === 'ancients') ?? false

/**
 * Returns the name of a stretch, such as "Boreal Forest", "mountains, taiga", "the void, ruins" or "sea ice"; "not read
 * yet" without a record.
 */
export function groundName(land: LandBelow): string {
  if (!land) return 'not read yet'
  const group = groundGroup(land)
  if (group === 'sea') return 'sea ice'
  return plainName(group, land.biome) + (hasRuins(land) ? ', ruins' : '')
}

function plainName(group: GroundGroup, biome = ''): string {
  if (group === 'void') return 'the void'
  if (group === 'alpine') return biome ? `mountains, ${biome}` : 'mountains'
  return titleCase(biome || 'land')
}
