// Boredom and unrest rise or fall a little each month. They decide whether there are festivals, protests and riots.
import { addEvent } from '../../city.ts'
import { clampPercent } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { TICKS_PER_MONTH } from '../../rules/calendar.ts'
import { FESTIVAL_ODDS, MOOD_EASE, PROTEST_FROM, RIOT_FROM, TOURISM } from '../../rules/tuning.ts'
import type { CityState } from '../../state.ts'
import { festivalText } from './festival.ts'
import type { Leisure } from './leisure.ts'
import { startRiot } from './riot.ts'
import { blamedCauses, unrestCauses } from './unrest.ts'

/** Goes a quarter of the way from the value to the target, but at least one point. */
export function easeToward(value: number, target: number): number {
  const step = Math.trunc(((target - value) * MOOD_EASE) / 100)
  // A gap of less than four points gives a step of 0, so the sign moves the value by one point
  // instead: from 10 towards 12 it goes to 11. Without this, the value would stop short of its
  // target. At the target the sign is 0 and nothing moves.
  return value + (step || Math.sign(target - value))
}

function boredomTarget({ stats, ordinances }: CityState): number {
  const relief = ordinances.includes('festivals') ? 8 : 0
  const resentment = ordinances.includes('curfew') ? 10 : 0
  // Missing fun counts as 100, so it causes no boredom. With fun at 70 and festivals, the target
  // is 100 - 70 - 8 = 22.
  return clampPercent(100 - (stats.fun ?? 100) - relief + resentment)
}

/** How many visitors come this month. The steps work with fractions, so their order is part of the rules. */
export function visitorCount({ stats, era, ordinances }: CityState, seats: number, festival: boolean): number {
  const attractions = (stats.points ?? 0) * TOURISM.perCulture + Math.trunc(seats / TOURISM.seatsPer)
  let visitors = (attractions * TOURISM.era[era]) / 100
  visitors = (visitors * stats.ways) / 4
  if (ordinances.includes('tourism')) visitors = (visitors * 125) / 100
  if (festival) visitors = (visitors * 130) / 100
  // Fractions of a visitor are cut only here. The limit is half the population plus 200, so even
  // an empty town can have up to 200 visitors.
  return Math.min(Math.trunc(visitors), Math.trunc(stats.pop / 2) + 200)
}

const fade = (shock: number) => Math.trunc((shock * 80) / 100)

export function moodPass(state: CityState, draw: Generator, { halls, total }: Leisure): void {
  state.mood ??= { bore: 0, unrest: 0, shock: 0 }
  const { mood, stats, ordinances } = state
  if (stats.pop <= 0) {
    mood.bore = easeToward(mood.bore, 0)
    mood.unrest = easeToward(mood.unrest, 0)
    mood.shock = fade(mood.shock)
    stats.visitors = visitorCount(state, total, false)
    return
  }
  mood.bore = easeToward(mood.bore, boredomTarget(state))
  // Unrest takes in the boredom just eased above, but the shock as it was before it fades below.
  const target = clampPercent(unrestCauses(state, halls).reduce((sum, { d }) => sum + d, 0))
  mood.unrest = easeToward(mood.unrest, target)
  mood.shock = fade(mood.shock)

  const every = ordinances.includes('festivals') ? FESTIVAL_ODDS.ordinance : FESTIVAL_ODDS.months
  // The draw comes last, so a city that is too bored or lacks variety uses up no random number.
  // Moving it would shift the draws that follow.
  const festival = (stats.variety ?? 0) >= 3 && mood.bore < FESTIVAL_ODDS.boreBelow && draw() % every === 0
  if (festival) {
    mood.bore = Math.max(0, mood.bore - 8)
    stats.festivals = (stats.festivals ?? 0) + 1
    addEvent(state, 'festival', festivalText(state, draw))
  }
  stats.visitors = visitorCount(state, total, festival)

  const halfYear = Math.floor(state.tick / TICKS_PER_MONTH) % 6 === 0
  if (mood.unrest >= PROTEST_FROM && mood.unrest < RIOT_FROM && halfYear) {
    // The causes are worked out again because the shock, and perhaps the boredom, changed after
    // the target was set.
    const [blamed] = blamedCauses(unrestCauses(state, halls))
    addEvent(state, 'protest', `Protests at the Town Hall${blamed ? `: the crowd blames ${blamed}` : ''}.`)
  }
  if (mood.unrest < RIOT_FROM) return
  // At an unrest of 80 the chance is (80 - 60) * 2 = 40%, or 20% under a curfew.
  const chance = (mood.unrest - 60) * 2
  if (draw() % 100 < (ordinances.includes('curfew') ? Math.trunc(chance / 2) : chance)) startRiot(state, mood, draw)
}
