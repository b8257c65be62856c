// The land's biomes, in five bands of climate, coldest first: what they are called, and their colours.

/**
 * A row for each biome: its name, its colour from above, its ground, and its colour on the grid. The ground is 2 ice, 3
 * snow, 4 open, 5 forest, 6 sand or 7 wet. Sea, alpine rock and void stone come from other fields of a district. Don't
 * add or move rows: the land seen from the air expects five biomes for each band of climate.
 */
export const BIOME_TABLE = [
  ['unknown', '#6f6a5a', 4, '#6a6a5a'],
  ['glacier', '#dfe7ec', 2, '#dce8f0'],
  ['ice field', '#d3dde4', 2, '#c8dce8'],
  ['frozen sea', '#c2d2dc', 2, '#7d9db8'],
  ['tundra', '#97a089', 3, '#a8b8a8'],
  ['frozen marsh', '#879789', 3, '#8fa8a8'],
  ['cold desert', '#b6a98b', 6, '#c4b89a'],
  ['steppe', '#a5a068', 4, '#b8b878'],
  ['taiga', '#3d5c43', 5, '#4a7a5a'],
  ['boreal forest', '#34573b', 5, '#3a6a4a'],
  ['bog', '#4e583d', 7, '#4a5a48'],
  ['badlands', '#9a7052', 6, '#b08050'],
  ['grassland', '#7b9847', 4, '#9ab850'],
  ['deciduous forest', '#3e692e', 5, '#4a8a3a'],
  ['temperate rainforest', '#2b5c33', 5, '#2a7a4a'],
  ['wetland', '#4c6944', 7, '#5a7a5a'],
  ['desert', '#cbb68a', 6, '#e0c078'],
  ['savanna', '#b09f58', 4, '#c8a850'],
  ['woodland', '#607b39', 5, '#7a9a40'],
  ['broadleaf forest', '#36692b', 5, '#3a8a30'],
  ['swamp', '#455739', 7, '#4a6a40'],
  ['dune sea', '#d4be90', 6, '#e8cc88'],
  ['scrubland', '#a09862', 4, '#b8a058'],
  ['dry jungle', '#597832', 5, '#7a9a38'],
  ['rainforest', '#21572a', 5, '#1f7a34'],
  ['mangrove', '#3c5c3f', 7, '#3a6a4a'],
] as const

const rows: ReadonlyMap<string, number> = new Map(BIOME_TABLE.map(([name], row) => [name, row]))

/** The row of a biome by its exact name; 0 for none and for any other word. */
export const biomeRow = (biome: string | undefined): number => rows.get(biome ?? '') ?? 0
