// The numbers behind the rules. Don't change any of them: cities that were saved before would no longer replay to their
// hashes.
import type { ByEra } from './calendar.ts'
import type { ByClass, ByDensity } from './zones.ts'

// Power and water.
/** Units drawn for every 100 of capacity. */
export const POWER_USE: ByClass = { r: 18, c: 25, i: 45 }
export const WATER_USE: ByClass = { r: 20, c: 15, i: 30 }
/** How many cells away from a road its water reaches. */
export const WATER_REACH = 2

// Reach, smoke, crime, traffic, garbage and land value.
export const ROAD_REACH = 3
/** Smoke of each tile of a working industrial building. */
export const INDUSTRY_SMOKE: ByDensity = [0, 10, 18, 30]
/** Percent of `INDUSTRY_SMOKE` that a building gives off, by the era in which it was built. */
export const INDUSTRY_SMOKE_ERA: ByEra = [100, 110, 80, 20]
export const LANDFILL_SMOKE = 3
/** Eighths of last month's pollution that stay. */
export const POLLUTION_KEEP = 5
/** Tons a month for every 100 occupants. */
export const GARBAGE_RATES: ByClass = { r: 8, c: 10, i: 16 }
/** Tons in one unit of a landfill's fill. */
export const LANDFILL_UNIT = 32
/** The most units that one landfill cell takes in a month. */
export const LANDFILL_PER_MONTH = 8
/** Percent less garbage with a recycling center. */
export const RECYCLING_CUT = 30
export const CRIME_BASE: ByClass<ByDensity> = { r: [0, 15, 40, 80], c: [0, 20, 45, 90], i: [0, 15, 25, 35] }
export const CRIME_WEIGHTS = {
  empty: 30,
  sizePer: 800,
  sizeMax: 50,
  poorBelow: 100,
  idleMax: 50,
  watch: -15,
  gambling: 20,
  police: 75,
} as const
export const LAND_WEIGHTS = {
  base: 25,
  perEra: 5,
  seat: 40,
  seatFall: 2,
  water: 2,
  waterMax: 30,
  trees: 2,
  treesMax: 16,
  parks: 50,
  care: 25,
  police: 15,
  fire: 10,
  jamFrom: 120,
  junkMax: 50,
  junkPer: 5,
} as const
/** The most trips traced in a month, and the most road tiles of one trip. */
export const TRIP_SAMPLES = 240
export const TRIP_STEPS = 30

// Demand, growth and construction.
/** Workers among 100 residents. */
export const WORKER_SHARE = 45
/** Jobs outside the city, for each map edge that its roads reach. */
export const COMMUTE_JOBS: ByEra = [120, 350, 700, 1_000]
/** Workers who come in from outside the city, for each map edge that its roads reach. */
export const COMMUTER_WORKERS: ByEra = [80, 200, 400, 600]
/**
 * Jobs that the city wants in shops and in industry: first for every 100 residents, then for each map edge that its
 * roads reach.
 */
export const COMMERCE_PER_100: ByEra = [13, 17, 21, 26]
export const INDUSTRY_PER_100: ByEra = [16, 16, 13, 9]
export const EDGE_COMMERCE: ByEra = [20, 50, 110, 160]
export const EDGE_INDUSTRY: ByEra = [50, 150, 260, 300]
/**
 * For each percent of tax below 9, the city wants TAX_PULL_STEP percent more homes, shops or industry, whichever pay
 * the tax, and the demand for them rises by TAX_DEMAND_STEP points. Above 9, both fall.
 */
export const TAX_PULL_STEP = 5
export const TAX_DEMAND_STEP = 70
export const QUALITY_PULL = { floor: 80, span: 40 } as const
export const EDUCATION_PULL = { floor: 85, span: 25 } as const
export const ROOM_BASE: ByEra = [10, 20, 20, 30]
export const ROOM_RATE: ByEra = [11_000, 2_000, 2_900, 4_000]
export const JOB_ROOM = { base: 10, per1000: 40 } as const
/** Unrest above which people leave their homes. */
export const FLIGHT_FROM = 60
/** The land value that each density needs, and the value from which its larger buildings grow. */
export const LAND_NEEDED: ByClass<ByDensity> = { r: [0, 0, 50, 100], c: [0, 0, 55, 110], i: [0, 0, 0, 0] }
export const LARGE_SIZE_LAND: ByClass<ByDensity> = { r: [0, 110, 70, 140], c: [0, 90, 80, 150], i: [0, 0, 0, 0] }
export const BUILD_TICKS_MIN = 8
export const BUILD_TICKS_MAX = 24
/** Demand above which a building may grow into a bigger one. */
export const UPGRADE_DEMAND = 400
/** How many times a growth step visits a building of an earlier era, on average, before it is renewed. */
export const RENEW_ODDS = 48
export const GROWTH_VISITS = { base: 6, per: 16, max: 160 } as const
export const CRIME_LIMIT = 160
export const POLLUTION_LIMIT = 200

// Budget and milestones.
export const TAX_YIELD: ByClass = { r: 16, c: 21, i: 19 }
export const LAND_TAX_BASE = { floor: 60, span: 80 } as const
/** Hundredths of a dollar a month for a tile, in 1880. */
export const ROAD_UPKEEP = 12
export const WIRE_UPKEEP = 4
export const POP_MILESTONES = [100, 500, 1_000, 2_000, 5_000, 10_000, 20_000, 30_000, 50_000, 75_000, 100_000] as const

// Fires, abandoned buildings and disasters.
export const FIRE_DENSITY: ByDensity = [0, 40, 80, 140]
export const FIRE_ERA: ByEra = [100, 80, 60, 45]
export const FIRE_SPREAD_ROLL = 512
/** In months: how long a building in trouble holds out, then stands empty, and then lies in rubble. */
export const WOE_MONTHS = 8
export const EMPTY_MONTHS = 12
export const RUBBLE_MONTHS = 3
export const DEMAND_FLOOR = -1_600
/** How many trips in a row have to fail before traffic holds a building back. */
export const TRIP_FAILS = 4
export const DISASTER_ODDS = { months: 180, from: 500 } as const

// Leisure, culture, mood, festivals and visitors.
/** Seats for every 100 people. */
export const SEATS_WANTED: ByEra = [3, 6, 9, 12]
/** Percent of the wanted seats that one kind of fun may fill. */
export const LEISURE_KIND_CAP = 30
/** Percent of fun that a small town has by itself, and the population at which that is gone. */
export const FUN_BASE = { pct: 60, gone: 15_000 } as const
/** Culture points for every 1,000 people. */
export const CULTURE_WANTED: ByEra = [2, 3, 4, 5]
export const HERITAGE_CULTURE = { per: 10, max: 30 } as const
/** Percent of the way to its target that a mood goes in a month. */
export const MOOD_EASE = 25
export const UNREST_WEIGHTS = { bore: 30, idle: 50, tax: 500, crime: 25, smoke: 10, crowd: 1_200, halls: 4 } as const
export const PROTEST_FROM = 50
export const RIOT_FROM = 70
export const FESTIVAL_ODDS = { months: 12, ordinance: 6, boreBelow: 40 } as const
export const TOURISM: { perCulture: number; seatsPer: number; era: ByEra; spend: ByEra } = {
  perCulture: 6,
  seatsPer: 20,
  era: [100, 150, 200, 300],
  /** Hundredths of a dollar a month for each visitor. */
  spend: [25, 30, 35, 45],
}
