/*
 * Checks the words and figures that the panels show, without rendering any component. The tile
 * tests place things in a sample city and pass what `queryTile` reports to the word functions, so
 * they cover the simulation's report as well. The ledger and advisor tests feed plain data to
 * their functions.
 */
import { expect, test } from 'vitest'
import { newCityMoney } from '../../sim/new-city.ts'
import { queryTile } from '../../sim/reports/tile.ts'
import { ORDINANCES } from '../../sim/rules/ordinances.ts'
import { openCity, stand } from '../../sim/samples.testing.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { ledgerOf, ordinanceCost } from './budget/budget-words.ts'
import { powerHints, readyIn, tileName, tileNeeds, venueGifts } from './query/tile-words.ts'
import { advisorReports } from './reports/advisors.ts'
import { newsAge } from './reports/news-words.ts'

/**
 * Puts a building on tile 10, 10 and queries that same tile. It throws if no building is found
 * there, and returns `building` anew so that its type no longer allows null.
 */
const reportOf = (kind: string, changes: Partial<CityBuilding> = {}) => {
  const city = openCity({ era: 1 })
  stand(city, kind, 10, 10, changes)
  const report = queryTile(city, 10, 10)
  if (!report?.building) throw new Error(`no ${kind}`)
  return { ...report, building: report.building }
}

// Parks funding is 50 percent, so the 250 seats are half of what the cinema has in full. Culture
// doesn't depend on power and stays when it is dark; rubble gives nothing at all.
test('a venue says what it offers, and what it cannot offer without power', () => {
  const cinema = (power: number) => venueGifts(reportOf('cinema', { power }).building, 50)
  expect(cinema(1)).toBe('250 seats of pictures and broadcasts, 3 culture')
  expect(cinema(0)).toBe('no pictures and broadcasts while it is dark, 3 culture')
  expect(venueGifts(reportOf('cinema', { state: 'rubble' }).building, 50)).toBeNull()
})

test('a pump without a road says what it lacks', () => {
  const pump = reportOf('pump')
  expect(tileNeeds(pump).map(({ text }) => text)).toEqual(['Power', 'No road beside it'])
  expect(powerHints(pump.building).hints).toEqual([
    { lead: 'Not pumping:', text: 'it needs a road along one of its sides; its water runs through the roads.' },
  ])
})

// Tiles are stored row by row, hence `10 * city.W + 10`. The road is laid over the zone to show
// that `tileName` puts the road first.
test('a tile says what it is, and what a zone on it lacks', () => {
  const city = openCity()
  const at = () => queryTile(city, 10, 10) as NonNullable<ReturnType<typeof queryTile>>
  expect([tileName(at()), tileNeeds(at())]).toEqual(['Open ground', []])
  city.zone[10 * city.W + 10] = 1
  expect(tileNeeds(at()).map(({ text }) => text)).toEqual(['No power', 'No water'])
  city.road[10 * city.W + 10] = 1
  expect(tileName(at())).toBe('Road')
})

// `readyIn` rounds up and `newsAge` rounds down. At four ticks a month, 9 ticks are 2.25 months
// and read as 3, while 47 ticks are 11.75 months and read as 11.
test('weeks are told in months and years', () => {
  expect([4, 9].map((done) => readyIn(done, 0))).toEqual(['1 month', '3 months'])
  expect([3, 47, 48].map(newsAge)).toEqual(['this month', '11 mo ago', '1 yr ago'])
})

test('the ledger leaves out amounts of zero, and adds up the others', () => {
  const money = newCityMoney()
  expect(ledgerOf(money)).toEqual({ income: [], spending: [], net: 0 })
  Object.assign(money.income, { r: 900, tourism: 50 })
  Object.assign(money.spend, { police: 200 })
  expect(ledgerOf(money)).toEqual({
    income: [
      ['Residential tax', 900],
      ['Visitors', 50],
    ],
    spending: [['Police', -200]],
    net: 750,
  })
  // Finds an ordinance that earns money by its negative `perK`, then sets its own figures so that
  // the result doesn't hang on the rules table: -25 × 4,000 / 1,000 = -100.
  const [gambling] = ORDINANCES.filter(({ perK }) => perK < 0)
  expect(gambling && ordinanceCost({ ...gambling, base: 0, perK: -25 }, 4_000)).toBe(-100)
})

test('the most worried advisor speaks first', () => {
  const { speaking, quiet } = advisorReports([
    { who: 'finance', level: 'warn', text: 'a' },
    { who: 'culture', level: 'info', text: 'b' },
    { who: 'culture', level: 'alarm', text: 'c' },
  ])
  // Culture comes before finance because its alarm outranks a warning, although its first note in
  // the input is mere info.
  expect(speaking.map(({ advisor, notes }) => [advisor.id, ...notes.map(({ text }) => text)])).toEqual([
    ['culture', 'c', 'b'],
    ['finance', 'a'],
  ])
  // Nine advisors less the two who speak.
  expect(quiet).toHaveLength(7)
})
