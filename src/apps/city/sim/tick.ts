// Lets a week go by. Every fourth week begins with the monthly passes. Their order is part of the rules, because each
// pass reads what earlier ones wrote, and they share their random numbers.
import { finishTraining, sendHomeOverflow } from './army/army.ts'
import { addEvent, isNewCharter, monthOfYear } from './city.ts'
import { newCityMoney } from './new-city.ts'
import { budgetPass } from './passes/budget.ts'
import { buildingCheckPass } from './passes/events/building-check.ts'
import { disasterPass } from './passes/events/disasters.ts'
import { garbagePass } from './passes/garbage.ts'
import { constructionStep } from './passes/growth/construction.ts'
import { demandPass } from './passes/growth/demand.ts'
import { zoneGrowthStep } from './passes/growth/zone-growth.ts'
import { mapAveragesPass } from './passes/layers/averages.ts'
import { coveragePass } from './passes/layers/coverage.ts'
import { crimePass } from './passes/layers/crime.ts'
import { landValuePass } from './passes/layers/land-value.ts'
import { pollutionPass } from './passes/layers/pollution.ts'
import { trafficPass } from './passes/layers/traffic.ts'
import { milestonePass } from './passes/milestones.ts'
import { leisurePass } from './passes/mood/leisure.ts'
import { moodPass } from './passes/mood/mood.ts'
import { countRoadWays } from './passes/roads.ts'
import { powerPass } from './passes/utilities/power.ts'
import { waterPass } from './passes/utilities/water.ts'
import { type Generator, seededRandom } from './random.ts'
import { HISTORY_MONTHS, TICKS_PER_MONTH } from './rules/calendar.ts'
import type { CityState } from './state.ts'

/**
 * The seed and the tick alone decide the random numbers, so the same week of the same city starts
 * from the same sequence. The traffic pass, the building check and zone growth take turns on this
 * one generator, so an extra draw in one of them changes what the later ones get.
 */
export function tickCity(state: CityState): void {
  const draw = seededRandom(`${state.seed}/${state.tick}`)
  if (state.tick % TICKS_PER_MONTH === 0) monthlyPass(state, draw)
  constructionStep(state)
  zoneGrowthStep(state, draw)
  // Count the week before looking at the training, so that troops due at tick 8 can join in the
  // call that goes from 7 to 8.
  state.tick++
  finishTraining(state)
}

function monthlyPass(state: CityState, draw: Generator): void {
  // Put last year's totals away before the passes run, so that what they add this month goes to
  // the new year. At tick 0 no year has ended yet.
  if (monthOfYear(state) === 0 && state.tick > 0) beginYear(state)
  // The new charter has random numbers of its own, so that cities without it still draw the same ones as before.
  const charter = isNewCharter(state) ? seededRandom(`${state.seed}/charter/${state.tick}`) : null
  powerPass(state)
  waterPass(state)
  state.stats.ways = countRoadWays(state)
  coveragePass(state)
  pollutionPass(state)
  crimePass(state)
  trafficPass(state, draw)
  garbagePass(state)
  landValuePass(state)
  mapAveragesPass(state)
  // Stays null without the new charter, which also skips the mood pass further down.
  const leisure = charter && leisurePass(state)
  demandPass(state)
  // Only a fall from zero or more to below zero makes news: 50 to -20 does, but -20 to -60 stays
  // quiet.
  const before = state.funds
  budgetPass(state)
  if (before >= 0 && state.funds < 0)
    addEvent(state, 'budget', 'The treasury has run dry. The council asks for new funds, higher taxes or a loan.')
  sendHomeOverflow(state)
  if (leisure) moodPass(state, charter, leisure)
  buildingCheckPass(state, draw)
  if (charter) disasterPass(state, charter)
  milestonePass(state)
  remember(state)
  state.mapsVersion++
}

function beginYear(state: CityState): void {
  const { stats } = state
  // The old record itself moves to lastYear, so the new year needs a fresh one. Setting its
  // numbers to zero would wipe both.
  stats.lastYear = stats.year
  stats.year = newCityMoney()
  stats.fires = 0
  if (isNewCharter(state)) Object.assign(stats, { disasters: 0, riots: 0, festivals: 0 })
}

function remember({ history, stats, funds }: CityState): void {
  history.pop.push(stats.pop)
  history.funds.push(funds)
  // Both lists grow by one entry at a time, so the length of one can stand for both. The oldest
  // months go first.
  if (history.pop.length <= HISTORY_MONTHS) return
  history.pop.splice(0, history.pop.length - HISTORY_MONTHS)
  history.funds.splice(0, history.funds.length - HISTORY_MONTHS)
}
