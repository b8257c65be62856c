// What the player may zone a tile as. Codes 1 to 9 are three classes in three densities; 10 is the landfill.

export const ZONE_CODES = ['', 'R1', 'R2', 'R3', 'C1', 'C2', 'C3', 'I1', 'I2', 'I3', 'LF'] as const
export const ZONE_NAMES = [
  'No zone',
  'Light residential',
  'Medium residential',
  'Dense residential',
  'Light commercial',
  'Medium commercial',
  'Dense commercial',
  'Light industrial',
  'Medium industrial',
  'Dense industrial',
  'Landfill',
] as const
/** Dollars a tile, by zone code. */
export const ZONE_COSTS = [0, 5, 10, 20, 5, 10, 20, 5, 10, 20, 15] as const

export const ZONE_LANDFILL = 10

export const RESIDENTIAL = 1
export const COMMERCIAL = 2
export const INDUSTRIAL = 3

type ZoneClass = 0 | 1 | 2 | 3 | 4
type Density = 0 | 1 | 2 | 3

const CLASSES: readonly ZoneClass[] = [0, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4]
const DENSITIES: readonly Density[] = [0, 1, 2, 3, 1, 2, 3, 1, 2, 3, 0]

/** 1 residential, 2 commercial, 3 industrial, 4 landfill, 0 none. */
export const zoneClass = (zone: number): ZoneClass => CLASSES[zone] ?? 0

/** 1 light, 2 medium, 3 dense; 0 for the landfill and no zone. */
export const zoneDensity = (zone: number): Density => DENSITIES[zone] ?? 0

/** The letter under which figures are kept for each class: homes, shops, industry. */
export type ClassKey = 'r' | 'c' | 'i'
export type ByClass<Value = number> = Readonly<Record<ClassKey, Value>>
/** Figures for densities 0 to 3. Zones without a density have the first. */
export type ByDensity = readonly [number, number, number, number]

/** The letter of a zone code from 1 to 9. */
export const classKey = (zone: number): ClassKey => (zone <= 3 ? 'r' : zone <= 6 ? 'c' : 'i')
