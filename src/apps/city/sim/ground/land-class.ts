// Tells what kind of land a district is by the words in its record.

export type LandClass = 'sunk' | 'wet' | 'dry' | 'forest' | 'cold' | 'peak' | 'plain'

/** The part of a district's record that the rules use. */
export interface DistrictRecord {
  hash: string
  terrain?: string | null
  biome?: string | null
  elevation?: string | null
  underwater?: boolean | null
}

const WORDS: readonly (readonly [LandClass, RegExp])[] = [
  ['cold', /ice|glacier|frozen|tundra|snow|polar/],
  ['wet', /swamp|bog|marsh|wetland|mangrove|lagoon|reef/],
  ['dry', /desert|dune|badland|savanna|scrub|steppe|mesa/],
  ['forest', /forest|wood|jungle|rain|taiga|boreal|grove/],
]

export function landClassOf(district: DistrictRecord): LandClass {
  const terrain = (district.terrain ?? '').toLowerCase()
  const words = `${(district.biome ?? '').toLowerCase()} ${terrain}`
  if (terrain === 'seabed' || (district.underwater && !terrain.includes('ice'))) return 'sunk'
  if (/peak|alpine|cloud forest/.test(terrain) || district.elevation === 'alpine') return 'peak'
  return WORDS.find(([, pattern]) => pattern.test(words))?.[0] ?? 'plain'
}
