// The data behind the map and its texts. Apart from the store, no value is ever changed in place, so comparing two
// values shows whether anything is new.
import type { District } from '#games/land/district.ts'
import { DistrictStore } from '#games/land/district-store.ts'
import { nationColor } from '#games/nations/nation.ts'
import type { NationEntry } from '#games/nations/nations.ts'
import type { RankedSkier, SkierOnSlope } from '#games/trail/ski-board.ts'
import { type FoundedCounts, NOTHING_FOUNDED } from './founded.ts'
import type { Runner, Skull } from './people.ts'
import type { Layers, Look } from './settings.ts'

/** A plot for sale. */
export interface Listing {
  readonly parcel: string
  readonly height: number
  readonly idx: number
  /** Satoshis. */
  readonly price: number
  readonly seller: string
  /** The outpoint where the plot's deed card is locked until it is sold or taken back. */
  readonly outpoint: string
  /** Unix seconds. */
  readonly since: number
}

export interface Facts {
  /** The store is always the same object, and grows. `batches` counts how often districts were added to it. */
  readonly store: DistrictStore
  readonly batches: number
  /** The reader has surveyed the districts below this one. */
  readonly surveyed: number
  readonly reading: boolean
  /** The chain's newest block; null until it is known. */
  readonly tip: number | null
  readonly founded: FoundedCounts
  readonly listings: readonly Listing[]
  /** The plots for sale by district, the cheapest first. */
  readonly sales: ReadonlyMap<number, readonly Listing[]>
  readonly realms: Realms
  readonly runners: readonly Runner[]
  readonly runnersAt: ReadonlyMap<number, readonly Runner[]>
  /** The highest district that anyone reached in the maze. */
  readonly furthest: number
  readonly skulls: readonly Skull[]
  readonly skullsAt: ReadonlyMap<number, readonly Skull[]>
  readonly skiers: readonly RankedSkier[]
  readonly skiersAt: ReadonlyMap<number, readonly RankedSkier[]>
  readonly onSlope: readonly SkierOnSlope[]
  readonly layers: Layers
  readonly look: Look
  /** The district whose card is open. */
  readonly open: District | null
  /** The district that was pressed, while its record is being read. */
  readonly opening: number | null
  /** A message that is shown over the map. The user can close it. */
  readonly message: string | null
}

/** The last district that the map shows: the newest block or, while that is unknown, the end of the survey. */
export const reachOf = ({ tip, surveyed }: Pick<Facts, 'tip' | 'surveyed'>): number => tip ?? surveyed

interface Holding {
  /** The index of the nation in `Realms.nations`. */
  readonly nation: number
  readonly plots: number
}

export interface Realms {
  readonly nations: readonly NationEntry[]
  readonly colors: readonly string[]
  /** For each district: the nation that holds its first plot, as an index in `nations`. */
  readonly seats: ReadonlyMap<number, number>
  /** For each district: the nations that hold plots there, the one with the most plots first. */
  readonly lands: ReadonlyMap<number, readonly Holding[]>
}

export function realmsOf(nations: readonly NationEntry[]): Realms {
  const seats = new Map<number, number>()
  const lands = new Map<number, Holding[]>()
  for (const [nation, entry] of nations.entries()) {
    for (const height of entry.seats) seats.set(height, nation)
    for (const [height, plots] of entry.lands) lands.set(height, [...(lands.get(height) ?? []), { nation, plots }])
  }
  for (const holdings of lands.values()) holdings.sort((a, b) => b.plots - a.plots)
  return { nations, colors: nations.map(({ nation }) => nationColor(nation)), seats, lands }
}

export const newFacts = (layers: Layers, look: Look): Facts => ({
  store: new DistrictStore(),
  batches: 0,
  surveyed: 0,
  reading: false,
  tip: null,
  founded: NOTHING_FOUNDED,
  listings: [],
  sales: new Map(),
  realms: realmsOf([]),
  runners: [],
  runnersAt: new Map(),
  furthest: 0,
  skulls: [],
  skullsAt: new Map(),
  skiers: [],
  skiersAt: new Map(),
  onSlope: [],
  layers,
  look,
  open: null,
  opening: null,
  message: null,
})
