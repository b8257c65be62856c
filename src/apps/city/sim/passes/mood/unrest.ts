// Why people are restless, in points of unrest; what calms them counts below 0.
import { weatherNow } from '../../city.ts'
import { UNREST_WEIGHTS } from '../../rules/tuning.ts'
import { RESIDENTIAL, zoneClass, zoneDensity } from '../../rules/zones.ts'
import type { CityState } from '../../state.ts'

interface UnrestCause {
  what: string
  d: number
}

/**
 * A whole of 0 gives 0, so a city without workers has nobody out of work.
 */
const percentOf = (part: number, whole: number) => (whole > 0 ? Math.trunc((part * 100) / whole) : 0)

export function unrestCauses(state: CityState, halls: number): UnrestCause[] {
  const { stats, mood, tax, buildings, ordinances } = state
  // Takes zoned buildings in any state but rubble. Those with a z of 0 are left out.
  const grown = buildings.filter(({ z, state: stands }) => z !== 0 && stands !== 'rubble')
  const crowded = grown
    .filter(({ z, state: stands }) => stands === 'ok' && zoneClass(z) === RESIDENTIAL && zoneDensity(z) === 3)
    .reduce((sum, { occ }) => sum + occ, 0)
  // The rates are added up before 27 is taken off, so a low one makes up for a high one: 12, 9 and
  // 6 give 0, while 10 each gives 3.
  const overTax = Math.max(0, tax[0] + tax[1] + tax[2] - 27)
  // A building that is both dark and dry counts twice. With 2 dark, none dry and 10 grown, this is
  // 50 * 2 * 100 / 10 = 1,000 hundredths, or 10 points.
  const unserved = grown.length ? Math.trunc((50 * (stats.dark + stats.dry) * 100) / grown.length) : 0
  const heat = ordinances.includes('cooling') ? 400 : 800
  /** In hundredths of a point. */
  const weights: readonly (readonly [string, number])[] = [
    ['boredom', UNREST_WEIGHTS.bore * (mood?.bore ?? 0)],
    ['people out of work', UNREST_WEIGHTS.idle * Math.min(100, percentOf(stats.idle, stats.workers))],
    ['taxes over 9%', Math.trunc((UNREST_WEIGHTS.tax * overTax) / 3)],
    ['crime', UNREST_WEIGHTS.crime * stats.avg.crime],
    ['pollution', UNREST_WEIGHTS.smoke * stats.avg.pollution],
    ['crowded tenements and towers', (UNREST_WEIGHTS.crowd * percentOf(crowded, stats.pop)) / 100],
    ['buildings without power or water', unserved],
    ['a recent disaster or riot', 100 * (mood?.shock ?? 0)],
    ['the heat', weatherNow(state) === 'heat' ? heat : 0],
    ['police nearby', -20 * stats.cover.police],
    ['culture', -12 * (stats.culture ?? 0)],
    ['community halls', -400 * Math.min(UNREST_WEIGHTS.halls, halls)],
    ['content enough', -800],
  ]
  // Each cause is rounded to whole points on its own, so one that comes to less than half a point
  // drops out and adds nothing to the total.
  return weights.map(([what, weight]) => ({ what, d: Math.round(weight / 100) })).filter(({ d }) => d !== 0)
}

/** What people are angry about, the weightiest first. What calms them is left out. */
export const blamedCauses = (causes: readonly UnrestCause[]): string[] =>
  causes
    .filter(({ d }) => d > 0)
    .toSorted((one, other) => other.d - one.d)
    .map(({ what }) => what)
