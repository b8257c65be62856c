// What makes one district of the land differ from the next. All of it depends only on the district's record.
import { hashUnit } from '#common/seeded.ts'
import { BIOME_PROPS, type BiomeKey } from './biome-props.ts'

/** The fields of a district's record that are read here. */
export interface DistrictNature {
  readonly height?: number
  /** The hash of the block. It decides everything that is left to chance. */
  readonly hash?: string
  readonly biome?: string
  readonly terrain?: string
  readonly underwater?: boolean
}

interface DistrictLighting {
  /** Colour and strength of the light that comes from everywhere. */
  readonly ambient: string
  readonly bright: number
  /** The colours of the player's light and of the torches. */
  readonly light: string
  readonly torch: string
  /** 1 if the player's light wavers, as it does under water. */
  readonly shimmer: 0 | 1
}

/** Shown to people who enter these districts. */
export const DISTRICT_LORE: Readonly<Record<number, string>> = {
  0: 'Genesis: the first block, mined 3 January 2009.',
  170: 'District 170: in this block, on 12 January 2009, ten bitcoin passed from Satoshi Nakamoto to Hal Finney, the first payment from one person to another.',
}

const ICY: DistrictLighting = { ambient: '#cfe4ff', bright: 0.95, light: '#e4f4ff', torch: '#bfe0ff', shimmer: 0 }
const UNDERWATER: DistrictLighting = {
  ambient: '#3f86c8',
  bright: 0.9,
  light: '#7fd8ff',
  torch: '#2fb8ff',
  shimmer: 1,
}

const isBiomeKey = (slug: string): slug is BiomeKey => Object.hasOwn(BIOME_PROPS, slug)

/** Returns the name of the district's biome in `BIOME_PROPS`; null if the biome is not in there. */
export function biomeKey({ biome = '', terrain = '', underwater }: DistrictNature): BiomeKey | null {
  for (const words of [biome, terrain]) {
    const slug = words.trim().toLowerCase().replace(/\s+/g, '-')
    if (isBiomeKey(slug)) return slug
    const level = slug.replace(/^(alpine|highland|lowland|rolling)-/, '')
    if (isBiomeKey(level)) return level
    if (/ocean|sea-?bed|underwater/.test(slug)) return 'seabed'
  }
  return underwater === true ? 'seabed' : null
}

const wordsOf = ({ biome = '', terrain = '' }: DistrictNature): string => `${biome} ${terrain}`

export const isUnderwaterDistrict = (district: DistrictNature): boolean =>
  district.underwater === true || /seabed|ocean/i.test(wordsOf(district))

export const isIcyDistrict = (district: DistrictNature): boolean => /ice|glacier|frozen/i.test(wordsOf(district))

/** Returns null where the game uses its ordinary light. */
export function districtLighting(district: DistrictNature): DistrictLighting | null {
  if (isIcyDistrict(district)) return ICY
  return isUnderwaterDistrict(district) ? UNDERWATER : null
}

/** How many extra doorways the district's room should have. */
export function doorwayCount({ height, hash = '' }: DistrictNature): 0 | 1 | 2 {
  if (!height) return 0
  const chance = hashUnit(hash, 'rooms-1/doorways')
  if (chance < 0.3) return 0
  return chance < 0.75 ? 1 : 2
}

/** Whether a district is dark: about one in six from district 10 on, but never one in `DISTRICT_LORE`. */
export const isDarkDistrict = ({ height = 0, hash = '' }: DistrictNature): boolean =>
  height >= 10 && !(height in DISTRICT_LORE) && hashUnit(hash, 'dark-1') < 1 / 6
