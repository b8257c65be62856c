// What stands in the districts of each biome. Keep the order of each list, because districts pick from it by position.

export interface BiomeProp {
  /** The picture's name: "b-cactus". */
  readonly sprite: `b-${string}`
  /** The height in world units. */
  readonly tall: number
  /** Whether the prop blocks the way. */
  readonly solid: boolean
  /** Whether the prop stands on the floor, or hangs from the ceiling or on a wall. */
  readonly hang: 'floor' | 'ceiling' | 'wall'
}

/**
 * Builds a prop that people can walk through. The name is given without the "b-" prefix, which is
 * added here, so open('orchid', 1.6) has the sprite "b-orchid". A prop stands on the floor unless
 * a third argument says otherwise.
 */
const open = (name: string, tall: number, hang: BiomeProp['hang'] = 'floor'): BiomeProp => ({
  sprite: `b-${name}`,
  tall,
  solid: false,
  hang,
})
/**
 * The spread has to come before `solid: true`, because `open` sets the field to false and the
 * later value wins. There is no parameter for `hang`, so props made here stand on the floor.
 */
const solid = (name: string, tall: number): BiomeProp => ({ ...open(name, tall), solid: true })
/**
 * Makes a run of props that block nobody and share one height. The numbers start at 1, not 0:
 * numbered('seaweed', 8, 2.8) gives "b-seaweed-1" to "b-seaweed-8".
 */
const numbered = (name: string, count: number, tall: number) =>
  Array.from({ length: count }, (_, at) => open(`${name}-${at + 1}`, tall))

/**
 * Each key must be a lower-case name with hyphens, because `biomeKey` turns a district's words
 * into that form before it looks here. It also returns 'seabed' by name for oceans, so that key
 * must stay. `as const satisfies` checks the lists against `BiomeProp` and still keeps the exact
 * keys for `BiomeKey`. A prop may stand in several biomes, as "ice-floe" does.
 */
export const BIOME_PROPS = {
  badlands: [solid('rock-spire', 4.2), open('dead-bush', 2.4)],
  'barren-peak': [solid('jagged-rock', 3.6), open('eagle-nest', 2.4), solid('snow-boulder', 2.8)],
  bog: [open('bog-pool', 1), solid('dead-tree', 6.2)],
  'boreal-forest': [solid('spruce-tree', 6.2), open('mushrooms', 1.6)],
  'broadleaf-forest': [solid('broadleaf-tree', 6.2), open('hanging-vines', 3.4, 'ceiling')],
  'cloud-forest': [solid('mist-tree', 6.2), open('orchid', 1.6), solid('alpine-flowers', 6.4)],
  'cold-desert': [solid('wind-rock', 3), open('bleached-skull', 1.6)],
  'deciduous-forest': [solid('oak-tree', 6.2), solid('tree-stump', 6.2)],
  desert: [solid('cactus', 3.8), open('buried-pot', 1.4)],
  'dry-jungle': [solid('twisted-tree', 6.2), solid('clay-idol', 3)],
  'dune-sea': [open('sand-dune', 2), open('bleached-bones', 1.6)],
  'frozen-marsh': [open('frozen-reeds', 2.8), solid('ice-stump', 2)],
  'frozen-sea': [solid('fish-in-ice', 2.4), open('ice-floe', 1.2), solid('ice-spikes', 3)],
  'glacial-peak': [solid('ice-crystal', 3.6), solid('snowy-rock', 3), solid('snow-boulder', 2.8)],
  glacier: [solid('ice-boulder', 2.8), open('frozen-banner', 3.8, 'wall')],
  grassland: [open('wildflowers', 1.8), open('fence-post', 2.2)],
  'ice-field': [open('snowdrift', 1.6), open('frozen-signpost', 3.6)],
  mangrove: [solid('mangrove-roots', 4.4), open('floating-log', 1.6)],
  'pack-ice': [solid('ice-spikes', 3), solid('frozen-crate', 2.4), open('ice-floe', 1.2), solid('ice-boulder', 2.8)],
  rainforest: [solid('tropical-tree', 6.2), open('giant-flower', 1.8)],
  savanna: [solid('acacia-tree', 6.2), solid('termite-mound', 3.2)],
  scrubland: [open('thorn-bush', 2.4), open('tumbleweed', 1.8)],
  seabed: [
    open('coral-cluster', 2.2),
    open('kelp-strand', 4.6),
    solid('sunken-anchor', 3),
    ...numbered('coral', 10, 2.2),
    ...numbered('seaweed', 8, 2.8),
    solid('broken-pillar', 3.6),
    solid('rune-stone', 2.6),
  ],
  steppe: [open('dry-grass', 2.4), solid('stone-cairn', 2.8)],
  swamp: [solid('swamp-tree', 6.2), open('lantern-post', 4)],
  taiga: [solid('snowy-pine', 6.4), open('fallen-log', 1.6)],
  'temperate-rainforest': [open('giant-fern', 2.8), open('mossy-log', 1.6)],
  tundra: [solid('lichen-rock', 3), open('frozen-shrub', 2)],
  wetland: [open('cattails', 2.8), open('lily-pads', 0.6)],
  woodland: [solid('young-tree', 6.2), open('berry-bush', 2.4)],
} as const satisfies Readonly<Record<string, readonly BiomeProp[]>>

/**
 * Derived from the table, so a new biome there joins this type without a second list to update.
 */
export type BiomeKey = keyof typeof BIOME_PROPS
/**
 * The cast is needed because `Object.keys` is typed as returning plain strings.
 */
export const BIOME_KEYS = Object.keys(BIOME_PROPS) as readonly BiomeKey[]
