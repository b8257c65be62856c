// Makes a save of what is not on chain yet, or several if too much has happened for one.
import type { LoggedAction } from '../../sim/actions/action.ts'
import { armyTotal } from '../../sim/army/army.ts'
import { cityDate } from '../../sim/city.ts'
import type { CityPlot } from '../../sim/ground/plot.ts'
import { approvalPercent } from '../../sim/reports/approval.ts'
import { encodedLogLength } from '../../sim/saved/action-log.ts'
import type { cityFromLog } from '../../sim/saved/replay.ts'
import { cityStateHash } from '../../sim/saved/state-hash.ts'
import type { CityOrigin, CityState } from '../../sim/state.ts'

/** Characters that the log of one save may take. */
const SAVE_LOG_LIMIT = 80_000
/** If the log is cut into several saves, each takes at most this many characters, to stay well below the limit. */
const PART_BUDGET = 72_000
const BRACKETS = 2

/** The actions between two ticks, and the city's figures after them. */
export interface CitySavePart extends ReturnType<typeof factsOf> {
  from: number
  log: readonly LoggedAction[]
}

const factsOf = (city: CityState) => ({
  rules: city.rules,
  to: city.tick,
  hash: cityStateHash(city),
  pop: city.stats.pop,
  year: cityDate(city).year,
  name: city.name,
  funds: city.funds,
  army: armyTotal(city.army),
  approval: approvalPercent(city),
})

/**
 * Where each part of the log ends. A part ends with a week, unless that week alone is too long for one part. This
 * happens if the player does a lot while the city's time stands still.
 */
export function partEnds(log: readonly LoggedAction[]): number[] {
  if (encodedLogLength(log) <= SAVE_LOG_LIMIT) return [log.length]
  const ends: number[] = []
  let start = 0
  let week = 0
  let size = BRACKETS
  for (let at = 0; at < log.length; at++) {
    const action = log[at] as LoggedAction
    if (action.t !== log[at - 1]?.t) week = at
    // This length includes the two brackets around a list of one action. In a longer list, the action has a comma
    // instead.
    size += encodedLogLength([action]) - 1
    if (size <= PART_BUDGET) continue
    start = week > start ? week : at
    ends.push(start)
    size = BRACKETS
    at = start - 1
  }
  return [...ends, log.length]
}

/** Replays a city from its log, as `cityFromLog` does, but in a worker. */
export type Replay = (...given: Parameters<typeof cityFromLog>) => Promise<CityState>

/** Everything since the tick `from`, cut into saves. The log's first `saved` actions are already on chain. */
export async function splitCitySave(
  { sim, plot, origin }: { sim: CityState; plot: CityPlot; origin: CityOrigin },
  from: number,
  saved: number,
  replay: Replay,
): Promise<CitySavePart[]> {
  // Take these now: the city runs on while earlier parts are replayed.
  const whole = factsOf(sim)
  const log = [...sim.log]
  const parts: CitySavePart[] = []
  let start = saved
  for (const end of partEnds(log.slice(saved)).map((at) => at + saved)) {
    const isLast = end === log.length
    const tick = log[end - 1]?.t ?? from
    const facts = isLast ? whole : factsOf(await replay(plot, origin, log.slice(0, end), tick))
    parts.push({ from: parts.at(-1)?.to ?? from, log: log.slice(start, end), ...facts })
    start = end
  }
  return parts
}
