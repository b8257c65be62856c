// Reports on a city, worked out from its figures, for everything that is shown over it.
import { isNewCharter, weatherNow } from '../../sim/city.ts'
import { isCalming } from '../../sim/passes/mood/leisure.ts'
import { blamedCauses, unrestCauses } from '../../sim/passes/mood/unrest.ts'
import { advisorNotes } from '../../sim/reports/advisors.ts'
import { type ApprovalPart, approvalParts, approvalPercent } from '../../sim/reports/approval.ts'
import { knownFor, type LeisureGap, leisureGaps } from '../../sim/reports/culture.ts'
import { cityHeadlines } from '../../sim/reports/headlines.ts'
import type { AdvisorNote } from '../../sim/reports/notes.ts'
import { TICKS_PER_MONTH } from '../../sim/rules/calendar.ts'
import type { CityMood, CityState, CityWeather } from '../../sim/state.ts'

/** How a city under the new charter feels. */
export interface CitySpirits extends CityMood {
  /** `fun` and `culture` are percent. `variety` counts the kinds of fun, except those with very few seats. */
  fun: number
  variety: number
  culture: number
  /** Visitors a month (`visitors`), and what they spent last year (`tourism`). */
  visitors: number
  tourism: number
  known: string | null
  lacking: readonly LeisureGap[]
  /** What the crowds are angry about; empty while they are calm. */
  blamed: readonly string[]
  weather: CityWeather['kind'] | null
}

export interface CityReports {
  notes: readonly AdvisorNote[]
  alarms: number
  headlines: readonly string[]
  approval: number
  approvalParts: readonly ApprovalPart[]
  /** Null under the first charter. */
  spirits: CitySpirits | null
}

const BLAMES_FROM = 30

function spiritsOf(state: CityState): CitySpirits | null {
  if (!isNewCharter(state)) return null
  const { stats, mood, buildings } = state
  const { bore, unrest, shock } = mood ?? { bore: 0, unrest: 0, shock: 0 }
  const causes = () => blamedCauses(unrestCauses(state, buildings.filter(isCalming).length)).slice(0, 2)
  return {
    bore,
    unrest,
    shock,
    fun: stats.fun ?? 100,
    variety: stats.variety ?? 0,
    culture: stats.culture ?? 100,
    visitors: stats.visitors ?? 0,
    tourism: stats.lastYear.income.tourism,
    known: knownFor(state),
    lacking: leisureGaps(state),
    weather: weatherNow(state),
    blamed: unrest >= BLAMES_FROM ? causes() : [],
  }
}

/**
 * Returns a function that returns the city's reports. They are only worked out again once a month has ended, something
 * has happened or the player has done something.
 */
export function reportsOf(state: CityState): () => CityReports {
  let last: { key: string; reports: CityReports } | undefined
  return () => {
    const { tick, log, events } = state
    const key = [Math.floor(tick / TICKS_PER_MONTH), log.length, events.length, events.at(-1)?.t].join()
    if (last?.key === key) return last.reports
    const notes = advisorNotes(state)
    const reports = {
      notes,
      alarms: notes.filter(({ level }) => level === 'alarm').length,
      headlines: cityHeadlines(state),
      spirits: spiritsOf(state),
      approval: approvalPercent(state),
      approvalParts: approvalParts(state),
    }
    last = { key, reports }
    return reports
  }
}
