// What the advisors tell the mayor, the most urgent first.
import { fundsAllowance } from '../actions/treasury.ts'
import { buildingName } from '../buildings.ts'
import { isNewCharter } from '../city.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import { BUY_MIN, DEFAULT_TAX, MAX_LOANS, MIN_ALLOWANCE } from '../rules/money.ts'
import type { CityState } from '../state.ts'
import { commaNumber, isMany, moneyText, pluralS } from '../texts.ts'
import { cultureNotes } from './culture.ts'
import { type AdvisorNote, LEVELS, type Say } from './notes.ts'
import { notePlanning } from './planning.ts'
import { noteFunding, noteHealthAndSchools, noteSafety } from './services.ts'
import { type Survey, surveyCity } from './survey.ts'

/**
 * The notes on funds form one chain, so at most one of them is said, the worst case first. The
 * notes on loans and on high taxes stand apart and can come on top of it. With a loss of $500 a
 * month, the line for going broke lies at 500 × 12: a city with $5,900 is warned, one with $6,000
 * just gets the hint about its savings.
 */
function noteFinance(state: CityState, { zoned }: Survey, say: Say): void {
  const { funds, tax, loans, stats, buildings } = state
  const { net } = stats.month
  // When the new charter leaves less to take in than the smallest purchase, advice to add funds
  // would be useless, so the texts below turn to taxes and loans instead.
  const capped = isNewCharter(state) && fundsAllowance(state) < BUY_MIN
  if (funds < 0) {
    const advice = capped
      ? `We have taken in all the money we can this year, so raise taxes a point or two${loans.length < MAX_LOANS ? ', or take a loan' : ''}.`
      : 'Add funds, raise taxes a point or two, or take a loan.'
    say(
      'finance',
      'alarm',
      `We are ${moneyText(-funds)} in the red, and nothing can be built until that is paid off. ${advice}`,
    )
  } else if (funds === 0 && !capped && zoned === 0 && buildings.length <= 1)
    say('finance', 'alarm', 'The treasury is empty. Add funds to start building.')
  else if (funds < 1_000)
    say(
      'finance',
      'warn',
      capped
        ? `Only ${moneyText(funds)} is left, and we have taken in all the money we can this year. In January we can take in as much as our taxes bring in this year, and at least ${moneyText(MIN_ALLOWANCE)}.`
        : `Only ${moneyText(funds)} is left in the treasury. Add funds to keep building.`,
    )
  else if (net < 0 && funds < -net * 12)
    say('finance', 'warn', `We are losing ${moneyText(-net)} a month and will be broke within a year at this rate.`)
  else if (net < 0)
    say(
      'finance',
      'info',
      `The budget runs ${moneyText(-net)} a month in the red. The savings will cover it for a while.`,
    )
  else if (funds > 50_000 && tax.some((rate) => rate > DEFAULT_TAX))
    say('finance', 'info', 'The treasury is flush. A lower tax rate would bring more people and business.')
  // Each loan counts as its payment times the payments left: 10 payments of $50 are $500.
  const owed = loans.reduce((sum, { pay, left }) => sum + pay * left, 0)
  // The check for loans matters when funds are below 0: a debt of 0 is then more than twice the
  // funds, and a city without loans would be told that it owes $0.
  if (owed > funds * 2 && net < 0 && loans.length)
    say('finance', 'warn', `We still owe ${moneyText(owed)} on loans, and the budget is in the red.`)
  // One rate of 14 is enough; the average does not count here.
  if (tax.some((rate) => rate >= 14)) say('finance', 'warn', 'Taxes this high drive people and business away.')
}

/**
 * Names a public building without power, and counts the other buildings that have none. If only grown buildings are
 * without power, just counts them. Returns null if all have power.
 */
function whatIsDark({ stats, buildings }: CityState): string | null {
  // Only standing public buildings whose kind has a use of power count, so a park without power is
  // not reported.
  const idle = buildings.filter(
    ({ z, state, power, kind }) => z === 0 && state === 'ok' && !power && CIVIC_BY_KIND.get(kind)?.use,
  )
  const [first] = idle
  if (!first)
    return stats.dark ? `${commaNumber(stats.dark)} building${stats.dark === 1 ? ' is' : 's are'} dark.` : null
  const name = buildingName(first).toLowerCase()
  // The building that gets named is taken out, and the grown buildings in stats.dark are added:
  // one idle firehouse and one dark house give 1 - 1 + 1 = 1 other.
  const others = idle.length - 1 + stats.dark
  if (others === 0) return `The ${name} ${isMany(name) ? 'are' : 'is'} dark.`
  return `The ${name} and ${commaNumber(others)} other building${pluralS(others)} are dark.`
}

/**
 * Power is one chain, in which a city that makes none comes first. Zones that no line reaches and
 * the supply of water are judged apart, so up to four notes can come from here.
 */
function noteUtilities(state: CityState, survey: Survey, say: Say): void {
  const { stats, buildings } = state
  const { emptyDense, dryDense, standing, zoned, unlit } = survey
  const [used, made] = stats.power
  // Takes a pair of used and made, and is true from nine tenths on: 95 of 100 is at capacity. A
  // pair of zeros passes too, so callers must first know that something is made.
  const atCapacity = (pair: readonly [number, number]) => pair[0] >= (pair[1] * 9) / 10
  const dark = whatIsDark(state)
  // An empty map without zones gets no alarm, because there is nothing yet that needs power.
  if (made === 0 && (dark || standing + zoned > 0))
    say('utilities', 'alarm', 'Nothing has power. Build a power plant and run lines to the zones.')
  else if (dark) {
    // Here made is above 0, since the branch before has caught a dark city without any power.
    const advice = atCapacity(stats.power)
      ? 'The plants are at capacity: build another.'
      : 'Run power lines to what is not connected.'
    say('utilities', 'alarm', `${dark} ${advice}`)
  } else if (made > 0 && used > (made * 85) / 100) {
    // Rounded down, so 1,999 of 2,000 shows as 99% and not as full.
    const percent = Math.floor((used * 100) / made)
    say('utilities', 'warn', `Power use is at ${percent}% of what the plants make. Plan the next plant now.`)
  }
  if (made > 0 && unlit >= 10) {
    const why = 'have no power, so nothing will grow there. Run power lines to them.'
    say('utilities', 'warn', `${commaNumber(unlit)} zoned tiles ${why}`)
  }
  // Needs at least 8 empty tiles of the denser zones, with half or more of them dry. This alarm
  // takes the place of the note on dry buildings below.
  if (emptyDense >= 8 && dryDense * 2 >= emptyDense) {
    // With 8 empty tiles, 4 or 5 dry ones are "Half", and from 6 on they are "Most", as 6 × 4
    // reaches 8 × 3.
    const part = dryDense * 4 >= emptyDense * 3 ? 'Most' : 'Half'
    const advice = 'Put a pump next to a road, and give it power.'
    say('utilities', 'alarm', `${part} of the empty medium- and high-density zones have no water. ${advice}`)
  } else if (stats.dry > 0) {
    // Without the check that water is made at all, a city with no pumps would read that its pumps
    // are at capacity.
    const advice =
      stats.water[1] > 0 && atCapacity(stats.water)
        ? 'The pumps are at capacity: add another.'
        : 'Connect their roads to a pump.'
    say(
      'utilities',
      'warn',
      `${commaNumber(stats.dry)} building${stats.dry === 1 ? ' has' : 's have'} no water. ${advice}`,
    )
  }
  if (stats.pop > 400 && !buildings.some(({ kind }) => kind === 'pump' || kind === 'tower'))
    say('utilities', 'info', 'Wells serve light zones, but medium and dense zones need a pump.')
}

function noteTransport({ stats, tick, funding }: CityState, { stuck }: Survey, say: Say): void {
  if (stats.avg.traffic > 120)
    say('transport', 'alarm', 'The roads are jammed. Add parallel streets so traffic has other ways to go.')
  else if (stats.avg.traffic > 70) say('transport', 'warn', 'Traffic is getting heavy on the main streets.')
  if (stuck >= 5) {
    const why = 'their roads do not lead to work, shops or homes.'
    say('transport', 'warn', `${commaNumber(stuck)} buildings send their people nowhere: ${why}`)
  }
  // Skipped at tick 0, so a city that has not run yet hears nothing about its roads out of town.
  if (stats.ways < 4 && tick > 0) {
    if (stats.ways === 0) say('transport', 'alarm', 'No road leads out of town. Without neighbors there is no trade.')
    else say('transport', 'info', `Only ${stats.ways} of the 4 roads out of town still reach the Town Hall.`)
  }
  if (funding.roads < 70)
    say('transport', 'warn', `Road repair is funded at ${funding.roads}%. Potholes slow everyone down.`)
}

function noteEnvironment({ stats, era }: CityState, say: Say): void {
  const [made, handled] = stats.garbage
  if (stats.avg.pollution > 110)
    say(
      'environment',
      'alarm',
      'The air is thick with smoke. Keep industry and power plants away from homes, and plant parks between them.',
    )
  else if (stats.avg.pollution > 60) say('environment', 'warn', 'Pollution is creeping into the neighborhoods.')
  // The pile must be over twice what is made, and small towns are left alone: with 60 tons made, a
  // backlog of 130 raises the alarm and 120 does not. Failing that, handling less than is made
  // gives the milder warning.
  if (stats.backlog > made * 2 && made > 50) {
    const piling = `Garbage is piling up in the streets: ${commaNumber(stats.backlog)} tons and growing.`
    const burn = era >= 1 ? ' or build an incinerator' : ''
    say('environment', 'alarm', `${piling} Zone a landfill near a road${burn}.`)
  } else if (made > 50 && handled < made)
    say('environment', 'warn', 'The landfill cannot keep up with the garbage. Zone more landfill.')
}

/**
 * Surveys the city once, then lets each group of notes add to one list through say. The sort is
 * stable, so notes of the same level stay in the order of the calls below; moving a call changes
 * what the mayor reads first.
 */
export function advisorNotes(state: CityState): AdvisorNote[] {
  const notes: AdvisorNote[] = []
  const say: Say = (who, level, text) => notes.push({ who, level, text })
  const survey = surveyCity(state)
  noteFinance(state, survey, say)
  noteUtilities(state, survey, say)
  noteSafety(state, say)
  noteHealthAndSchools(state, say)
  noteFunding(state, say)
  noteTransport(state, survey, say)
  notePlanning(state, survey, say)
  noteEnvironment(state, say)
  if (survey.zoned === 0 && survey.standing === 0)
    say('planning', 'info', 'Zone some homes near the roads, then build a power plant and run lines to them.')
  if (isNewCharter(state)) cultureNotes(state, say)
  return notes.sort((one, other) => LEVELS.indexOf(one.level) - LEVELS.indexOf(other.level))
}
