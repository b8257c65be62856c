// Every click is a step from home, toward marks that are further and further away.
import { countOf, countText } from './words.ts'

const STEP_M = 0.762

export interface Milestone {
  readonly km: number
  readonly name: string
  /** The short name above the lanes of the race. Milestones without one have only a line on the lanes. */
  readonly label?: string
  /** Whether the name is shown on a narrow screen, too. */
  readonly onPhone?: true
}

export const MILESTONES: readonly Milestone[] = [
  { km: 0.4, name: 'Down the street', label: 'Street', onPhone: true },
  { km: 5, name: 'Across town', label: 'Town' },
  { km: 50, name: 'The next town over' },
  { km: 500, name: 'Across the state', label: 'State' },
  { km: 4500, name: 'Across the country', label: 'Country' },
  { km: 10_000, name: 'Across the ocean', label: 'Ocean' },
  { km: 40_075, name: 'Around the world', label: 'World', onPhone: true },
  { km: 384_400, name: 'The Moon', label: 'Moon', onPhone: true },
  { km: 38_200_000, name: 'Venus' },
  { km: 54_600_000, name: 'Mars', label: 'Mars', onPhone: true },
  { km: 149_600_000, name: 'The Sun', label: 'Sun' },
  { km: 588_000_000, name: 'Jupiter', label: 'Jupiter' },
  { km: 1_200_000_000, name: 'Saturn' },
  { km: 4_300_000_000, name: 'Neptune' },
  { km: 5_900_000_000, name: 'Pluto', label: 'Pluto', onPhone: true },
  { km: 25_000_000_000, name: 'Past Voyager 1', label: 'Voyager' },
  { km: 41_300_000_000_000, name: 'Alpha Centauri', label: 'Alpha Cen', onPhone: true },
]

export const walkedKm = (clicks: number): number => (clicks * STEP_M) / 1000

/** How many clicks it takes to walk this far. The tiny amount taken off keeps a rounding error from adding a click. */
export const clicksToReach = (km: number): number => Math.ceil((km * 1000) / STEP_M - 1e-9)

/** "305 m", "1,235 km", "3.8 million km". */
export function distanceText(km: number): string {
  if (km < 1) return `${countText(km * 1000)} m`
  if (km < 1e6) return `${countText(km)} km`
  if (km < 1e9) return `${(km / 1e6).toFixed(km < 1e7 ? 1 : 0)} million km`
  return km < 1e12 ? `${(km / 1e9).toFixed(1)} billion km` : `${(km / 1e12).toFixed(1)} trillion km`
}

/** Like `distanceText`, but with decimals from 1 to 100 km, so that you can see the distance grow. */
export const tripDistanceText = (km: number): string =>
  km >= 1 && km < 100 ? `${km.toFixed(km < 10 ? 2 : 1)} km` : distanceText(km)

interface TripProgress {
  readonly from?: Milestone
  readonly to?: Milestone
  /** How much of the way between `from` and `to` is done, 0 to 1. */
  readonly at: number
  readonly toGoKm: number
  readonly clicksToGo: number
}

export function tripProgress(steps: number): TripProgress {
  const n = countOf(steps)
  const ahead = MILESTONES.findIndex(({ km }) => clicksToReach(km) > n)
  const from = MILESTONES.at(ahead < 0 ? -1 : ahead - 1)
  const to = MILESTONES[ahead]
  if (!to) return { ...(from && { from }), at: 1, toGoKm: 0, clicksToGo: 0 }
  const reached = ahead > 0 ? from : undefined
  const km = walkedKm(n)
  const start = reached?.km ?? 0
  return {
    ...(reached && { from: reached }),
    to,
    at: Math.min(1, Math.max(0, (km - start) / (to.km - start))),
    toGoKm: Math.max(0, to.km - km),
    clicksToGo: Math.max(0, clicksToReach(to.km) - n),
  }
}

/** The milestones passed between two counts, the nearest first. */
export const milestonesCrossed = (before: number, after: number): readonly Milestone[] =>
  MILESTONES.filter(({ km }) => clicksToReach(km) > countOf(before) && clicksToReach(km) <= countOf(after))

export const milestoneReached = (km: number): Milestone | undefined => MILESTONES.findLast((mark) => mark.km <= km)
export const nextMilestone = (km: number): Milestone | undefined => MILESTONES.find((mark) => mark.km > km)

const LANE_START = 0.01
const LANE_END = 41_300_000_000_000

/** Where a distance lies on a lane, 0 to 1, on a logarithmic scale from 10 metres to Alpha Centauri. */
export const lanePosition = (km: number): number =>
  Math.min(1, Math.log10(Math.max(km, LANE_START) / LANE_START) / Math.log10(LANE_END / LANE_START))
