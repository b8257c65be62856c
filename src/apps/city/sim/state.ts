// A city is one plain record, which actions and ticks change in place.
import type { LoggedAction } from './actions/action.ts'
import type { Era } from './rules/calendar.ts'
import type { Rules } from './rules/charters.ts'
import type { LeisureKind } from './rules/leisure.ts'
import type { MapLayer, ServiceMap } from './rules/map.ts'
import type { Department } from './rules/money.ts'
import type { TroopKind } from './rules/troops.ts'
import type { ClassKey } from './rules/zones.ts'

/** Which plot a city stands on. */
export interface CityOrigin {
  parcel: string
  /** The district's hash. */
  hash: string
  tier: unknown
}

export interface CityState {
  rules: Rules
  parcel: string
  /** The seed of the game's random numbers. It stays the same when the city takes its new charter. */
  seed: string
  W: number
  H: number
  /** Weeks since founding. */
  tick: number
  era: Era
  /** Whole dollars; may be below 0. */
  funds: number
  name: string

  // These maps have one entry for each cell.
  terrain: Uint8Array
  zone: Uint8Array
  road: Uint8Array
  wire: Uint8Array
  /** The id of the building that covers the cell, 0 for none. */
  bld: Int32Array
  /** Always in ascending order of their ids. */
  buildings: CityBuilding[]
  powered: Uint8Array
  watered: Uint8Array
  maps: Record<MapLayer, Uint8Array>

  /** Percent for homes, shops and industry. */
  tax: [r: number, c: number, i: number]
  funding: Record<Department, number>
  ordinances: string[]
  loans: CityLoan[]
  demand: Record<ClassKey, number>
  stats: CityStats
  history: { pop: number[]; funds: number[] }
  /** How many years the calendar has skipped, in all. It skips years when an era begins early. */
  skip: number
  nextId: number
  /** How full each landfill cell is, 0 to 255. */
  fill: Uint8Array
  /** 1 on roads that came with the plot, which need no upkeep. */
  given: Uint8Array
  /** Txids of the payments that are in the treasury already. */
  txids: string[]
  /** How much more room for residents or jobs may be built this month, by class. */
  room: Record<ClassKey, number>
  /** Percent of jobs that find workers, and of homes that find residents. */
  labor: number
  homes: number
  /**
   * What the news has told, so that it isn't told again: "pop500", "reward:statue", "landmark:depot", and "short:power"
   * until that shortage ends. A reward can't be built until it is listed here.
   */
  marks: string[]
  /** Rewards and landmarks that stand, are being built, or lie in rubble. */
  built: string[]
  /** The latest news, oldest first. */
  events: CityEvent[]
  log: LoggedAction[]

  // For drawing the city.
  version: number
  /** One flag for each square of 16 by 16 cells: 1 if the square has to be drawn again. */
  dirty: Uint8Array
  /** Counts monthly passes. */
  mapsVersion: number

  army: Army
  drill: TrainingBatch[]
  /** Ids of the raids whose outcome was already added to the city. */
  raids: string[]

  // Only under the new charter.
  mood?: CityMood
  /** Dollars bought in one year. Year 0 begins when the city is founded, and each year has 48 ticks. */
  allow?: { year: number; bought: number }
  weather?: CityWeather | null
}

export interface CityMood {
  bore: number
  unrest: number
  shock: number
}

export interface CityWeather {
  kind: 'snow' | 'heat'
  /** The tick at which the weather is over. */
  until: number
}

export interface CityBuilding {
  id: number
  /** "seat" for the town hall, a public building's kind, or the short code of a zone, such as "R1". */
  kind: string
  x: number
  y: number
  w: number
  h: number
  /** The era in which the building was built. */
  era: Era
  born: number
  /** The tick at which the building is finished. */
  done: number
  state: BuildingState
  /** How many people live or work in the building, and how many there is room for; 0 in public buildings. */
  occ: number
  cap: number
  art: string
  /** Zone code and variant of a building that grew on a zoned tile; 0 for others. */
  z: number
  v: number
  /** 1 if the building is supplied, 0 if not. */
  power: number
  water: number
  /** Goes up in a month of trouble, and down in a good one. While the building stands empty, counts the good months. */
  woe: number
  /** The problem that the last monthly check found, by its code. */
  lack: number
  /** Trips that failed in a row. */
  trip: number
  /** The tick at which `state` last changed. */
  since: number
}

export type BuildingState = 'up' | 'ok' | 'empty' | 'rubble'

export interface CityEvent {
  t: number
  kind: EventKind
  text: string
}

export type EventKind =
  | 'army'
  | 'budget'
  | 'build'
  | 'charter'
  | 'disaster'
  | 'era'
  | 'festival'
  | 'fire'
  | 'funds'
  | 'landmark'
  | 'milestone'
  | 'plant'
  | 'protest'
  | 'raid'
  | 'raided'
  | 'reward'
  | 'riot'
  | 'shortage'

interface CityLoan {
  amount: number
  rate: number
  /** Dollars a month, and the months still to pay. */
  pay: number
  left: number
  t: number
}

export type Army = Record<TroopKind, number>

interface TrainingBatch {
  kind: TroopKind
  n: number
  /** The tick at which the troops join the army. */
  done: number
}

export interface CityMoney {
  income: Record<ClassKey | 'ords' | 'tourism', number>
  spend: Record<SpendLine, number>
  net: number
}

export type SpendLine = Department | 'power' | 'water' | 'garbage' | 'other' | 'loans' | 'ords' | 'army'

/** The city's figures, most of them from the last monthly pass. */
export interface CityStats {
  pop: number
  jobsC: number
  jobsI: number
  workers: number
  power: [used: number, made: number]
  water: [used: number, made: number]
  /** Tons. */
  garbage: [made: number, handled: number]
  month: CityMoney
  year: CityMoney
  lastYear: CityMoney
  /** Map edges that the town hall's roads reach. */
  ways: number
  capR: number
  capC: number
  capI: number
  want: Record<ClassKey, number>
  /** Workers without a job. */
  idle: number
  /** Dollars bought since the city was founded. */
  bought: number
  /** Tons of garbage left over. */
  backlog: number
  /** How many homes, shops and factories have no power (`dark`), or need water from the pumps but get none (`dry`). */
  dark: number
  dry: number
  abandoned: number
  /** Since January. */
  fires: number
  avg: Record<'land' | 'crime' | 'pollution' | 'traffic', number>
  /** Percent of the tiles with homes, shops or factories that each service reaches. */
  cover: Record<ServiceMap, number>
  unserved: number
  unwatered: number

  // Only under the new charter, and missing until they are first counted.
  fun?: number
  variety?: number
  culture?: number
  points?: number
  seats?: Record<LeisureKind, number>
  visitors?: number
  disasters?: number
  riots?: number
  festivals?: number
}
