// The public buildings that the player can place.
import { type ByEra, clampEra, type Era } from './calendar.ts'
import { CIVIC_WORDS } from './civic-words.ts'
import type { LeisureKind } from './leisure.ts'
import type { ServiceMap } from './map.ts'
import type { Department } from './money.ts'

export type CivicKind = keyof typeof CIVIC_WORDS

/**
 * The department whose funding scales a group's upkeep and services. Groups without a department always have both in
 * full. Leisure seats depend on the funding of parks, whatever the group.
 */
const DEPARTMENT_OF = {
  police: 'police',
  fire: 'fire',
  health: 'health',
  education: 'education',
  culture: 'education',
  parks: 'parks',
  leisure: 'parks',
  power: null,
  water: null,
  garbage: null,
  military: null,
  reward: null,
  landmark: null,
} as const satisfies Record<string, Department | null>

export type CivicGroup = keyof typeof DEPARTMENT_OF

interface CivicExtras {
  /** How many ticks it takes to build the building. If left out, it stands at once. */
  weeks?: number
  /** The service that the building offers. It gets weaker with the distance. A radius of 0 means the whole city. */
  cover?: { map: ServiceMap; strength: number; radius: number }
  /** Leisure seats. */
  fun?: { kind: LeisureKind; seats: number }
  culture?: number
  /** A hall where neighbors meet: it calms unrest. */
  calm?: number
  /** How much the building adds to the value of the land around it. A radius of 0 means the whole city. */
  lift?: { amount: number; radius: number }
  /** Units of power that the building makes. */
  power?: number
  smoke?: number
  /** Units of water that the building supplies to the roads beside it. A pump beside open water gives twice as many. */
  water?: number
  /** Tons of garbage that the building burns in a month. */
  burns?: number
  /** How many people the city needs before the building is offered or may be built. */
  need?: number
  /** The era that begins when the building is finished. */
  opens?: Era
  /** 2: only under the new charter. */
  charter?: 2
  /** Set if the building's lower-left side must face open water. */
  onWater?: true
}

export interface CivicBuilding extends CivicExtras {
  kind: CivicKind
  group: CivicGroup
  dept: Department | null
  names: ByEra<string>
  about: string
  name(era: unknown): string
  size: readonly [w: number, h: number]
  /** The first era in which the building may be built. */
  era: Era
  cost: number
  /** Dollars a month in 1880. */
  upkeep: number
  /** Units of power that the building draws. */
  use: number
  weeks: number
}

function civic(
  group: CivicGroup,
  kind: CivicKind,
  size: readonly [w: number, h: number],
  era: Era,
  cost: number,
  upkeep: number,
  use: number,
  extras: CivicExtras = {},
): CivicBuilding {
  const { names, about } = CIVIC_WORDS[kind]
  const name = (at: unknown) => names[clampEra(at)]
  return {
    weeks: 0,
    ...extras,
    kind,
    group,
    dept: DEPARTMENT_OF[group],
    names,
    about,
    name,
    size,
    era,
    cost,
    upkeep,
    use,
  }
}

export const CIVIC_BUILDINGS: readonly CivicBuilding[] = [
  // group, kind, size, era, cost, upkeep, power used
  civic('police', 'police', [2, 2], 0, 500, 20, 8, { cover: { map: 'police', strength: 220, radius: 14 } }),
  civic('fire', 'fire', [2, 2], 0, 500, 20, 8, { cover: { map: 'fire', strength: 220, radius: 14 } }),
  civic('health', 'clinic', [2, 2], 0, 400, 15, 6, { cover: { map: 'health', strength: 200, radius: 10 } }),
  civic('health', 'hospital', [3, 3], 1, 2500, 60, 30, { cover: { map: 'health', strength: 240, radius: 24 } }),
  civic('education', 'school', [2, 2], 0, 600, 25, 10, { cover: { map: 'education', strength: 220, radius: 12 } }),
  civic('education', 'college', [3, 3], 1, 5000, 100, 40, {
    cover: { map: 'education', strength: 50, radius: 0 },
    culture: 8,
  }),
  civic('education', 'library', [2, 2], 0, 800, 15, 6, {
    cover: { map: 'education', strength: 140, radius: 14 },
    culture: 5,
  }),
  civic('culture', 'museum', [3, 3], 1, 4000, 50, 15, {
    lift: { amount: 10, radius: 0 },
    fun: { kind: 'wonder', seats: 600 },
    culture: 12,
  }),
  civic('parks', 'park', [1, 1], 0, 50, 1, 0, {
    cover: { map: 'parks', strength: 150, radius: 4 },
    fun: { kind: 'outdoors', seats: 40 },
  }),
  civic('parks', 'bigpark', [3, 3], 0, 400, 5, 0, {
    cover: { map: 'parks', strength: 220, radius: 8 },
    fun: { kind: 'outdoors', seats: 250 },
  }),
  civic('parks', 'plaza', [2, 2], 2, 250, 3, 2, {
    cover: { map: 'parks', strength: 180, radius: 6 },
    fun: { kind: 'outdoors', seats: 120 },
  }),
  civic('parks', 'playground', [1, 1], 2, 100, 1, 0, {
    cover: { map: 'parks', strength: 170, radius: 4 },
    fun: { kind: 'play', seats: 60 },
  }),
  civic('parks', 'ballfield', [3, 3], 1, 600, 8, 4, {
    cover: { map: 'parks', strength: 210, radius: 8 },
    fun: { kind: 'sport', seats: 350 },
  }),
  civic('leisure', 'bandstand', [2, 2], 0, 300, 3, 0, {
    fun: { kind: 'stage', seats: 150 },
    culture: 3,
    cover: { map: 'parks', strength: 140, radius: 5 },
    charter: 2,
  }),
  civic('leisure', 'theater', [2, 2], 0, 1800, 18, 6, {
    fun: { kind: 'stage', seats: 400 },
    culture: 8,
    lift: { amount: 10, radius: 6 },
    charter: 2,
  }),
  civic('leisure', 'dancehall', [2, 2], 0, 1200, 12, 6, { fun: { kind: 'night', seats: 350 }, charter: 2 }),
  civic('leisure', 'fairground', [4, 4], 0, 2400, 20, 4, { fun: { kind: 'play', seats: 900 }, culture: 4, charter: 2 }),
  civic('leisure', 'racetrack', [4, 4], 0, 4000, 30, 8, { fun: { kind: 'sport', seats: 1200 }, charter: 2 }),
  civic('leisure', 'arena', [3, 3], 0, 3500, 30, 15, { fun: { kind: 'sport', seats: 900 }, charter: 2 }),
  civic('leisure', 'pool', [2, 2], 0, 800, 10, 6, { fun: { kind: 'play', seats: 300 }, charter: 2 }),
  civic('leisure', 'rink', [2, 2], 0, 700, 8, 6, { fun: { kind: 'play', seats: 250 }, charter: 2 }),
  civic('leisure', 'bowling', [2, 2], 0, 900, 9, 6, { fun: { kind: 'night', seats: 300 }, charter: 2 }),
  civic('leisure', 'zoo', [4, 4], 0, 5000, 45, 8, {
    fun: { kind: 'wonder', seats: 1200 },
    culture: 10,
    cover: { map: 'parks', strength: 160, radius: 8 },
    charter: 2,
  }),
  civic('leisure', 'garden', [3, 3], 0, 1500, 12, 4, {
    fun: { kind: 'outdoors', seats: 500 },
    culture: 8,
    cover: { map: 'parks', strength: 200, radius: 8 },
    charter: 2,
  }),
  civic('leisure', 'hall', [2, 2], 0, 600, 6, 4, { culture: 3, calm: 4, charter: 2 }),
  civic('leisure', 'beach', [3, 3], 0, 500, 4, 0, {
    fun: { kind: 'outdoors', seats: 600 },
    cover: { map: 'parks', strength: 180, radius: 6 },
    onWater: true,
    charter: 2,
  }),
  civic('leisure', 'marina', [3, 3], 0, 2500, 15, 4, {
    fun: { kind: 'outdoors', seats: 400 },
    culture: 2,
    lift: { amount: 20, radius: 8 },
    onWater: true,
    charter: 2,
  }),
  civic('leisure', 'cinema', [2, 2], 1, 2000, 16, 10, { fun: { kind: 'screen', seats: 500 }, culture: 3, charter: 2 }),
  civic('leisure', 'radio', [2, 2], 1, 3000, 25, 15, { fun: { kind: 'screen', seats: 1500 }, culture: 4, charter: 2 }),
  civic('leisure', 'amusement', [4, 4], 1, 8000, 60, 30, { fun: { kind: 'play', seats: 2000 }, charter: 2 }),
  civic('leisure', 'arcade', [1, 1], 1, 400, 4, 4, { fun: { kind: 'play', seats: 120 }, charter: 2 }),
  civic('leisure', 'drivein', [4, 3], 2, 3000, 15, 6, { fun: { kind: 'screen', seats: 700 }, charter: 2 }),
  civic('leisure', 'science', [3, 3], 2, 9000, 60, 20, {
    fun: { kind: 'wonder', seats: 1000 },
    culture: 14,
    charter: 2,
  }),
  civic('leisure', 'aquarium', [3, 3], 2, 8000, 55, 20, {
    fun: { kind: 'wonder', seats: 1100 },
    culture: 10,
    charter: 2,
  }),
  civic('power', 'coal', [3, 3], 0, 4000, 50, 0, { power: 2000, smoke: 1100 }),
  civic('power', 'oil', [3, 3], 1, 6000, 70, 0, { power: 3000, smoke: 700 }),
  civic('power', 'gas', [2, 2], 2, 5000, 60, 0, { power: 2500, smoke: 300 }),
  civic('power', 'nuclear', [4, 4], 2, 20_000, 200, 0, { power: 12_000 }),
  civic('power', 'wind', [1, 1], 3, 300, 3, 0, { power: 100 }),
  civic('power', 'solar', [3, 3], 3, 8000, 40, 0, { power: 1500 }),
  civic('water', 'pump', [1, 1], 0, 300, 10, 20, { water: 2000 }),
  civic('water', 'tower', [1, 1], 0, 200, 5, 5, { water: 800 }),
  civic('garbage', 'incinerator', [2, 2], 1, 3000, 40, 40, { burns: 1200, smoke: 450 }),
  civic('garbage', 'recycling', [2, 2], 3, 4000, 40, 30),
  civic('military', 'base', [3, 3], 0, 2500, 30, 12, { weeks: 4 }),
  civic('reward', 'mayor', [2, 2], 0, 250, 0, 2, { need: 1200, lift: { amount: 30, radius: 8 } }),
  civic('reward', 'statue', [1, 1], 0, 400, 0, 0, { need: 3000, lift: { amount: 30, radius: 7 }, culture: 3 }),
  civic('reward', 'courthouse', [3, 3], 0, 1500, 10, 10, {
    need: 8000,
    lift: { amount: 30, radius: 10 },
    cover: { map: 'police', strength: 150, radius: 10 },
    culture: 4,
  }),
  civic('reward', 'stadium', [4, 4], 1, 4000, 20, 30, {
    need: 20_000,
    lift: { amount: 25, radius: 10 },
    fun: { kind: 'sport', seats: 2500 },
  }),
  civic('reward', 'concert', [3, 3], 1, 5000, 20, 20, {
    need: 40_000,
    lift: { amount: 35, radius: 10 },
    fun: { kind: 'stage', seats: 1200 },
    culture: 15,
  }),
  civic('landmark', 'depot', [4, 3], 0, 10_000, 25, 20, { weeks: 16, need: 2000, opens: 1 }),
  civic('landmark', 'airport', [6, 4], 1, 40_000, 100, 100, { weeks: 24, need: 10_000, opens: 2, smoke: 250 }),
  civic('landmark', 'campus', [4, 4], 2, 100_000, 150, 150, { weeks: 24, need: 30_000, opens: 3, culture: 12 }),
]

export const CIVIC_BY_KIND: ReadonlyMap<string, CivicBuilding> = new Map(CIVIC_BUILDINGS.map((one) => [one.kind, one]))

/** The landmarks. Each of them moves the city into its next era. */
export const LANDMARK_KINDS: readonly string[] = ['depot', 'airport', 'campus']
/** Rewards for a city that has grown big enough. It can have one of each. */
export const REWARD_KINDS: readonly CivicKind[] = ['mayor', 'statue', 'courthouse', 'stadium', 'concert']

/** The town hall's name in each era. */
export const SEAT_NAMES: ByEra<string> = ['Town hall', 'City hall', 'Civic center', 'City hall']
