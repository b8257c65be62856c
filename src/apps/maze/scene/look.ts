// Decides how a district looks: its fog, its light, and the pictures on walls, floors and ceilings.
import { hashUnit } from '#common/seeded.ts'
import { biomeKey, isDarkDistrict } from '#games/draws/variety.ts'
import { TOP_SPRITE_RECTS } from '#games/pixels/sheets.ts'
import type { MazeDistrict } from '../layout/types.ts'

interface BiomeLook {
  readonly fog: string
  /** Where the fog begins and ends. Use `fogOf` to convert these values to units. */
  readonly fogNear: number
  readonly fogFar: number
  /** Colour of the light that the player carries. */
  readonly light: string
  /** Only decides how far the player's lamp shines: farther if this is above 12, except in the dark without goggles. */
  readonly height: number
}

export const DEFAULT_LOOK: BiomeLook = { fog: '#05060a', fogNear: 1.5, fogFar: 11, light: '#ffe9c4', height: 9 }

const FAMILIES = {
  forest: { fogFar: 8 },
  desert: { fogFar: 14, light: '#ffe0a8' },
  tundra: { fog: '#8f9aa6', fogFar: 9, light: '#d8e6ff' },
  ice: { fog: '#cfe6f2', fogNear: 2, fogFar: 13, light: '#dcf0ff' },
  packice: { fog: '#dceff7', fogFar: 12, light: '#e6f6ff' },
  mountain: { fogFar: 9, height: 13 },
  swamp: { fog: '#33402f', fogNear: 1, fogFar: 6, light: '#a8ffb4' },
  ocean: { fog: '#12384c', fogNear: 1, fogFar: 7, light: '#7fd4ff', height: 7 },
  seabed: { fog: '#0e2b3b', fogNear: 0.8, fogFar: 6, light: '#5fc0e8', height: 6.5 },
  steppe: { fogFar: 15 },
  volcanic: { fog: '#3d1f18', fogFar: 7, light: '#ffa06a' },
  savanna: { fogFar: 14, light: '#ffe6b0' },
  jungle: { fog: '#1e3a1c', fogNear: 1, fogFar: 6, light: '#bfffc8' },
  grassland: {},
} satisfies Readonly<Record<string, Partial<BiomeLook>>>
type Family = keyof typeof FAMILIES

/** Words in a district's description that decide its look. The first match is taken. */
const WORDS: readonly (readonly [words: RegExp, family: Family])[] = [
  // This must come before "sea", because a dune sea is a desert.
  [/dune/i, 'desert'],
  [/pack\s*ice|ice\s*field|glacier|floe/i, 'packice'],
  [/frozen\s*(sea|ocean|water)/i, 'packice'],
  [/frozen|ice|arctic|polar/i, 'ice'],
  [/seabed|abyss|trench|reef|shelf/i, 'seabed'],
  [/ocean|sea\b|lagoon|shoal/i, 'ocean'],
  [/marsh|swamp|bog|fen|mire|wetland/i, 'swamp'],
  [/jungle|rainforest/i, 'jungle'],
  [/deciduous|conifer|boreal|taiga|forest|wood/i, 'forest'],
  [/volcan|lava|basalt|caldera/i, 'volcanic'],
  [/savanna|scrub|veld/i, 'savanna'],
  [/desert|dune|erg|badland/i, 'desert'],
  [/tundra|permafrost/i, 'tundra'],
  [/mountain|alpine|highland|crag|peak/i, 'mountain'],
  [/steppe|prairie|plain/i, 'steppe'],
  [/grass|meadow|temperate/i, 'grassland'],
]

const familyOf = (words: string): Family | undefined => WORDS.find(([one]) => one.test(words))?.[1]

export function biomeLook(district: MazeDistrict): BiomeLook {
  const { biome = '', terrain = '', temperature = '', moisture = '', elevation = '', size = 0, underwater } = district
  const words = `${biome} ${terrain}`.trim()
  let { fog, fogNear, fogFar, light, height } = {
    ...DEFAULT_LOOK,
    ...FAMILIES[familyOf(biome) ?? familyOf(words) ?? 'grassland'],
  }
  if (underwater || /seabed|abyss|trench/i.test(words)) {
    fogNear = Math.min(fogNear, 1)
    fogFar = Math.min(fogFar, 7)
    height = Math.min(height, 7)
    if (!/ice|frozen/i.test(words)) light = '#5fc0e8'
  }
  if (/frozen|cold|frigid|polar/i.test(temperature)) {
    light = '#d8ecff'
    fogFar *= 0.85
  }
  if (/hot|torrid|tropical/i.test(temperature)) {
    light = '#ffd9a0'
    fogFar *= 1.15
  }
  if (/saturated|wet|humid|damp/i.test(moisture)) {
    fogNear = Math.min(fogNear, 1)
    fogFar *= 0.7
  }
  if (/arid|dry/i.test(moisture)) fogFar *= 1.25
  if (/high|alpine|peak|mountain/i.test(elevation)) height += 4
  if (size > 0) {
    const q = Math.log10(Math.max(250, size)) - 2.4
    height += Math.min(14, Math.max(0, q * 3.4))
    fogFar *= 1 + Math.min(0.8, Math.max(0, q * 0.2))
  }
  return { fog, fogNear, fogFar, light, height }
}

/** Where the fog begins and ends, in units. */
export const fogOf = ({ fogNear, fogFar }: BiomeLook): { near: number; far: number } => ({
  near: 10 * (fogNear + 3),
  far: 10 * (fogFar * 2.5 + 8),
})

type Part = 'wall' | 'floor' | 'ceiling'

/**
 * Plain pictures for walls, floors and ceilings. The block's hash gives a number from 0 to 1, and the first picture
 * with a higher number is taken.
 */
const PLAIN: Readonly<Record<Part, readonly (readonly [below: number, name: string])[]>> = {
  wall: [[1, 'wall-brick']],
  floor: [
    [0.5, 'floor-stone'],
    [0.7, 'floor-cracked'],
    [0.9, 'floor-rough'],
    [1, 'floor-metal'],
  ],
  ceiling: [
    [0.45, 'ceiling-stone'],
    [0.7, 'ceiling-stone-2'],
    [0.9, 'ceiling-cracked'],
    [1, 'ceiling-metal'],
  ],
}

/**
 * Returns the name of the picture on a surface, for example "desert-wall". Some surfaces get a plain picture instead.
 */
export function surfaceOf(district: MazeDistrict, part: Part): string {
  const { hash = '' } = district
  const biome = biomeKey(district)
  if (biome && hashUnit(hash, `look-2/${part}`) < 0.85) return `${biome}-${part}`
  const draw = hashUnit(hash, `look-1/${part}`)
  return PLAIN[part].find(([below]) => draw < below)?.[1] ?? 'floor-stone'
}

/** The picture for the district's floor in the view from above. */
export function topFloorTile(district: MazeDistrict): string {
  const own = `floor-${biomeKey(district)}`
  if (own in TOP_SPRITE_RECTS) return own
  const { biome = '', terrain = '', height } = district
  const words = `${biome} ${terrain}`.toLowerCase()
  if (/snow|tundra|taiga|alpine/.test(words)) return 'floor-snow'
  if (/ice|glacier|frozen/.test(words)) return 'floor-ice'
  if (/desert|dune|sand|badland|savanna/.test(words)) return 'floor-sand'
  if (/grass|forest|wood|jungle|swamp|marsh|bog|rain|mangrove|wetland|scrub/.test(words))
    return height % 3 === 0 ? 'floor-flowers' : 'floor-grass'
  if (isDarkDistrict(district)) return 'floor-dark'
  return height % 4 === 0 ? 'floor-moss' : 'floor-stone'
}
