/*
 * Runs single steps of the city simulation on small cities built by hand and compares the results
 * with exact numbers. A test opens a city, places buildings, roads or zones, sets the fields that
 * matter, and only then runs the pass, which changes the city in place. Where a pass runs more
 * than once, it works on what the run before left behind. Chance is kept out by a draw that throws
 * or one that returns 0.
 */
import { expect, test } from 'vitest'
import { applyAction } from '../actions/apply.ts'
import { openCity, stand } from '../samples.testing.ts'
import type { CityState } from '../state.ts'
import { budgetPass } from './budget.ts'
import { garbagePass } from './garbage.ts'
import { constructionStep } from './growth/construction.ts'
import { zoneGrowthStep } from './growth/zone-growth.ts'
import { coveragePass } from './layers/coverage.ts'
import { landValuePass } from './layers/land-value.ts'
import { trafficPass } from './layers/traffic.ts'
import { milestonePass } from './milestones.ts'

/**
 * A pass that is given this fails its test as soon as it draws, so a result that comes through did
 * not depend on chance.
 */
const noDraw = () => {
  throw new Error('Nothing here is left to chance.')
}
/**
 * Map arrays run row by row with 64 cells to a row, so at(10, 10) is 650.
 */
const at = (x: number, y: number) => y * 64 + x

test('police reach as far as their funding allows, and a fire station without power protects nobody', () => {
  const city = openCity({ ordinances: ['literacy'] })
  city.funding.police = 50
  stand(city, 'police', 10, 10)
  stand(city, 'fire', 10, 20, { power: 0 })
  stand(city, 'park', 10, 30, { power: 0 })
  stand(city, 'college', 40, 40)
  coveragePass(city)
  const { police, fire, parks, education } = city.maps
  expect([police[at(10, 10)], police[at(11, 11)], police[at(25, 10)]]).toEqual([109, 109, 0])
  // The park counts without power, unlike the fire station. Education is read at cell 0, far from
  // the college at 40,40, so it has to reach the corner of the map.
  expect([fire[at(10, 20)], parks[at(10, 30)], education[0]]).toEqual([0, 150, 80])
})

test('people who live beside their goal always get there, and people without a road never do', () => {
  const city = openCity()
  applyAction(city, { k: 'road', x0: 5, y0: 5, x1: 9, y1: 5 })
  const home = stand(city, 'R1', 5, 6, { trip: 3 })
  stand(city, 'C1', 7, 6)
  const lost = stand(city, 'R1', 20, 50, { trip: 3 })
  trafficPass(city, noDraw)
  // Both trips start at 3: reaching the goal sets one back to 0, and failing adds one to the
  // other.
  expect([home.trip, lost.trip]).toEqual([0, 4])
})

test('landfills take garbage only if they are by a road', () => {
  const city = openCity()
  applyAction(city, { k: 'road', x0: 5, y0: 5, x1: 9, y1: 5 })
  for (const y of [6, 20]) applyAction(city, { k: 'zone', x0: 5, y0: y, x1: 5, y1: y, z: 10 })
  stand(city, 'C3', 40, 40, { occ: 1_000 })
  garbagePass(city)
  expect(city.stats).toMatchObject({ garbage: [100, 100], backlog: 0 })
  expect([city.fill[at(5, 6)], city.fill[at(5, 20)]]).toEqual([4, 0])
  stand(city, 'I3', 50, 40, { occ: 10_000 })
  garbagePass(city)
  // The industry raises the garbage from 100 to 1,700, of which 256 is taken. The other 1,444
  // loses a sixteenth, rounded down: 1,444 - 90 = 1,354.
  expect(city.stats).toMatchObject({ garbage: [1_700, 256], backlog: 1_444 - (1_444 >> 4) })
})

test('land loses value if the roads are neglected, and gains value from a museum', () => {
  const city = openCity()
  // The changes stay in the city, so each value builds on the one before: the museum lifts 40 to
  // 50 while the roads are still funded at 80.
  const worth = (changes: () => void) => {
    changes()
    landValuePass(city)
    return city.maps.land[at(32, 20)]
  }
  // Land is worth 25 anywhere, and 40 more at the town hall. Each of the ten tiles to the hall takes 2 off.
  expect(worth(() => {})).toBe(45)
  expect(worth(() => Object.assign(city.funding, { roads: 80 }))).toBe(40)
  expect(worth(() => stand(city, 'museum', 2, 2))).toBe(50)
})

test('the budget of a month adds up taxes, services, army and loans', () => {
  const city = openCity({ funds: 100, ordinances: ['gambling'], army: { militia: 2, archer: 0, brute: 1 } })
  city.stats.pop = 1_999
  city.maps.land.fill(128)
  city.funding.police = 50
  stand(city, 'R3', 2, 2, { occ: 1_000 })
  stand(city, 'police', 10, 10)
  stand(city, 'clinic', 14, 10, { state: 'up' })
  city.loans = [{ amount: 10_000, rate: 6, pay: 111, left: 1, t: 0 }]
  budgetPass(city)
  const { month, year } = city.stats
  expect(month.income).toEqual({ r: 144, c: 0, i: 0, ords: 49, tourism: 0 })
  expect(month.spend).toMatchObject({ police: 10, health: 0, army: 15, loans: 111, roads: 0 })
  // Income is 144 + 49 = 193 and spending is 10 + 15 + 111 = 136, so 57 is left and the funds go
  // from 100 to 157. The loan had one payment left and is gone.
  expect([month.net, city.funds, city.loans, year]).toEqual([57, 157, [], month])
})

test('milestones and rewards are announced once, and a shortage can be announced again once it is over', () => {
  const city = openCity({ name: 'Testburg' })
  Object.assign(city.stats, { pop: 2_000, dark: 3, power: [90, 100] })
  milestonePass(city)
  milestonePass(city)
  expect(city.events.map(({ text }) => text)).toEqual([
    'Testburg passes 100 people.',
    'Testburg passes 500 people.',
    'Testburg passes 1,000 people.',
    'Testburg passes 2,000 people.',
    "Reward unlocked: Mayor's house.",
    'The city is big enough for a rail depot. Build it to move on to a new era.',
    'Brownouts: the power plants cannot keep up.',
  ])
  city.stats.dark = 0
  milestonePass(city)
  expect(city.marks).not.toContain('short:power')
})

test('a finished landmark starts its era, and the calendar jumps ahead', () => {
  const city = openCity({ tick: 15 * 48 })
  stand(city, 'depot', 2, 2, { state: 'up', done: city.tick })
  constructionStep(city)
  expect(city).toMatchObject({ era: 1, skip: 15, buildings: [{ art: 'seat-e1' }, { state: 'ok' }] })
  city.tick += 60 * 48
  stand(city, 'airport', 10, 2, { state: 'up', done: city.tick })
  constructionStep(city)
  // The second era starts 60 * 48 ticks after the first and leaves skip at 15.
  expect(city).toMatchObject({ era: 2, skip: 15 })
})

/** Always draws 0, which makes everything happen that can happen. */
const lucky = () => 0
/**
 * Runs one growth step on a strip of 4 by 3 cells below a road, with power, water and land at 100.
 * The changes come last, so a case can override any of this. The first building is the town hall,
 * which slice(1) drops; the rest are listed by kind, width and place.
 */
function grow(changes: (city: CityState) => void): string[] {
  const city = openCity({ demand: { r: 2_000, c: 0, i: 0 }, room: { r: 500, c: 0, i: 0 } })
  applyAction(city, { k: 'road', x0: 2, y0: 2, x1: 9, y1: 2 })
  applyAction(city, { k: 'zone', x0: 2, y0: 3, x1: 5, y1: 5, z: 3 })
  for (const cells of [city.powered, city.watered]) cells.fill(1)
  city.maps.land.fill(100)
  changes(city)
  zoneGrowthStep(city, lucky)
  return city.buildings.slice(1).map(({ kind, w, x, y }) => `${kind} ${w} at ${x},${y}`)
}

/**
 * Of a capacity of 6, the cases below treat 5 people as full and 4 as not full. The cell is zoned
 * 3 after the house is placed, so a light house stands on dense land.
 */
function houseOnDenseLand(city: CityState, occ: number): CityState {
  stand(city, 'R1', 2, 3, { w: 1, h: 1, cap: 6, occ })
  city.zone[at(2, 3)] = 3
  return city
}

// Some cases sit right at a limit: land at 100 gives an R3, and 99 only an R2.
test.each<[string, (city: CityState) => void, string[]]>([
  ['dense houses grow on good land', () => {}, ['R3 2 at 2,3']],
  ['the largest houses grow on the best land', (city) => city.maps.land.fill(140), ['R3 3 at 2,3']],
  ['lighter houses grow on poor land', (city) => city.maps.land.fill(99), ['R2 2 at 2,3']],
  ['only light houses grow without water', (city) => city.watered.fill(0), ['R1 1 at 2,3']],
  [
    'a smaller house grows if less than half of a big one is needed',
    (city) => Object.assign(city.room, { r: 44 }),
    ['R2 1 at 2,3'],
  ],
  ['no house grows without demand', (city) => Object.assign(city.demand, { r: 0 }), []],
  ['no house grows without power', (city) => city.powered.fill(0), []],
  ['a full house becomes a bigger one', (city) => houseOnDenseLand(city, 5), ['R3 2 at 2,3']],
  ['a house that is not full stays as it is', (city) => houseOnDenseLand(city, 4), ['R1 1 at 2,3']],
  ['an old house is renewed', (city) => Object.assign(houseOnDenseLand(city, 4), { era: 1 }), ['R1 1 at 2,3']],
])('%s', (_, changes, expected) => {
  expect(grow(changes)).toEqual(expected)
})
