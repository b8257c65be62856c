/*
 * Checks the monthly building check, the spread of fire and the disasters on small cities with a
 * few buildings placed by hand. The rules take their random numbers from a function, so each test
 * passes in a scripted one and thereby chooses what happens. Most numbers sit right at a limit, so
 * a small change to a rule or to the order of its draws makes a test fail. The tests then compare
 * the buildings' states, the terrain or wires, and the exact news.
 */
import { expect, test } from 'vitest'
import { TERRAIN_OPEN, TERRAIN_TREES, TERRAIN_WATER } from '../../rules/map.ts'
import { openCity, stand } from '../../samples.testing.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { buildingCheckPass } from './building-check.ts'
import { disasterPass } from './disasters.ts'
import { floodDisaster } from './flood.ts'
import { quakeDisaster } from './quake.ts'
import { tornadoDisaster } from './tornado.ts'
import { wildfireDisaster } from './wildfire.ts'
import { burnBuilding } from './wreck.ts'

/**
 * A generator that returns these numbers in turn, and throws if a rule draws more. `left` has those that were not
 * drawn.
 */
function draws(...numbers: readonly number[]) {
  const left = [...numbers]
  const draw = () => {
    const next = left.shift()
    if (next === undefined) throw new Error('One draw too many.')
    return next
  }
  // `left` is the same array that `draw` empties, so comparing it with `[]` after a run proves
  // that every number was used. Tests that don't look at it only limit how many draws there may
  // be.
  return Object.assign(draw, { left })
}
/**
 * The fire check takes this modulo 100,000 and compares it with the risk, so no building catches
 * fire as long as its risk is below 100,000.
 */
const never = () => 99_999
const news = ({ events }: CityState) => events.map(({ text }) => text)
const states = (...buildings: readonly CityBuilding[]) => buildings.map(({ state }) => state)
/**
 * Turns row 10 into water: 64 cells, enough for the 40 that a flood needs in `disasterPass`.
 */
const coast = (city: CityState) => city.terrain.fill(TERRAIN_WATER, 10 * 64, 11 * 64)

test('a building without power is abandoned, then falls down, and is cleared away', () => {
  const city = openCity()
  const house = stand(city, 'R1', 2, 2, { power: 0 })
  const told: string[] = []
  for (let month = 1; month <= 24; month++) {
    // Four ticks are one month.
    city.tick += 4
    buildingCheckPass(city, never)
    // Notes a month only when the state differs from the last one noted. `woe` grows by one a
    // month, so the house is given up in month 8, and falls down 12 months later.
    if (told.at(-1)?.split(' ')[1] !== house.state) told.push(`${month} ${house.state}`)
  }
  expect(told).toEqual(['1 ok', '8 empty', '20 rubble'])
  expect(city.buildings).toHaveLength(1)
})

test('people return to an empty building after two good months', () => {
  // Without demand for homes, the house would stay empty even in good months.
  const city = openCity({ demand: { r: 1, c: 0, i: 0 } })
  const house = stand(city, 'R1', 29, 36, { state: 'empty' })
  buildingCheckPass(city, never)
  expect([house.state, city.stats.abandoned]).toEqual(['empty', 1])
  buildingCheckPass(city, never)
  expect([house.state, house.woe]).toEqual(['ok', 0])
})

test('a fire spreads where no firemen are near', () => {
  const city = openCity()
  const [house, near, guarded] = [2, 4, 0].map((x) => stand(city, 'R1', x, 2))
  if (!house || !near || !guarded) return
  // This is the cell at column 0 in row 2, where `guarded` stands.
  city.maps.fire[2 * 64] = 100
  stand(city, 'school', 2, 4)
  const draw = draws(155, 254)
  burnBuilding(city, draw, house)
  expect([...states(house, near, guarded), city.stats.fires, draw.left]).toEqual(['rubble', 'rubble', 'ok', 1, []])
  expect(news(city)).toEqual([
    'Fire! The homestead on the northwest side burned down, and the building next door with it.',
  ])
})

test('a flood destroys the buildings at the water, and empties those nearby', () => {
  const city = openCity()
  coast(city)
  const wet = stand(city, 'R1', 2, 11)
  const near = stand(city, 'R1', 5, 12)
  const spared = stand(city, 'mayor', 8, 12)
  // The flood begins at (0, 9), the first tile of the shore, and reaches 10 tiles from there.
  expect(floodDisaster(city, draws(0, 4, 59, 39))).toBe(1)
  // The flood returned 1 because a lost building counts fully and an emptied one half, and the
  // half is dropped.
  expect(states(wet, near, spared)).toEqual(['rubble', 'empty', 'ok'])
  expect(news(city)).toEqual(['Flood! The water rose on the northwest side: 1 building lost, 1 left empty.'])
})

test('a tornado destroys what is in its path, but sirens can save a building', () => {
  const city = openCity({ ordinances: ['sirens'] })
  city.wire.fill(1, 5 * 64, 5 * 64 + 30)
  const hit = stand(city, 'R1', 3, 5)
  const warned = stand(city, 'R1', 9, 4)
  stand(city, 'depot', 12, 4)
  // The tornado comes from the west at row 5, and goes straight on for 20 tiles.
  const draw = draws(0, 1, 0, ...Array(20).fill(2), 69, 70)
  expect(tornadoDisaster(city, draw)).toBe(1)
  // Wires were laid on the first 30 tiles of row 5. The first one left is at column 20, so the
  // path took exactly 20 tiles of them.
  expect([states(hit, warned), city.wire.indexOf(1), draw.left]).toEqual([['rubble', 'ok'], 5 * 64 + 20, []])
  expect(news(city)).toEqual(['Tornado! It tore on the northwest side: 1 building flattened, power lines down.'])
})

test('an earthquake destroys old buildings more easily, and building codes protect them', () => {
  const plain = openCity({ era: 2 })
  const held = openCity({ era: 2, ordinances: ['codes'] })
  for (const city of [plain, held]) {
    // In a city of era 2, this house is two eras old.
    stand(city, 'R1', 2, 2, { era: 0 })
    stand(city, 'R1', 12, 2)
  }
  expect(quakeDisaster(plain, draws(0, 29, 1, 20))).toBe(1)
  expect(quakeDisaster(held, draws(0, 12, 8))).toBe(0)
  expect([...news(plain), ...news(held)]).toEqual([
    'Earthquake, magnitude 4! 1 building fell.',
    'Earthquake, magnitude 4! Dishes rattled, nothing fell; the building codes held most up.',
  ])
})

test('a wildfire burns only the woods that it can reach, and the house beside them', () => {
  const city = openCity()
  // The end is exclusive, so the woods are cells 2, 3 and 4 of the top row. Cell 40 lies apart,
  // out of the fire's reach.
  city.terrain.fill(TERRAIN_TREES, 2, 5)
  city.terrain[40] = TERRAIN_TREES
  const house = stand(city, 'R1', 3, 1)
  expect(wildfireDisaster(city, draws(0, 69, 70, 0))).toBe(1)
  // Cells 4 and 40 are still woods, so the 2 acres in the news are cells 2 and 3. The house stands
  // right below cell 3.
  expect([city.terrain[3], city.terrain[4], city.terrain[40]]).toEqual([TERRAIN_OPEN, TERRAIN_TREES, TERRAIN_TREES])
  expect([house.state, ...news(city)]).toEqual([
    'rubble',
    'Wildfire on the northwest side! 2 acres of woods burned, and 1 building with them.',
  ])
})

test.each([
  // The weights, in order: flood 3, tornado 2, quake 1, snow 3, heat 2, wildfire 3. Only those that can strike in the
  // month count.
  [0, 1, 'Blizzard! Ice brings down power lines and buries the roads.'],
  [0, 0, 'Earthquake'],
  [3, 0, 'Flood!'],
  [3, 3, 'Tornado!'],
  [6, 3, 'Heat wave! The city drinks its pumps dry, tempers run short.'],
])('in month %i the draw %i brings: %s', (month, draw, text) => {
  // In month 3, flood, tornado and quake weigh 3, 2 and 1. A draw of 3 falls to 0 after the flood,
  // which is not yet below 0, and to -2 after the tornado, which therefore strikes.
  const city = openCity({ tick: month * 4, mood: { bore: 0, unrest: 0, shock: 35 } })
  coast(city)
  city.stats.pop = 500
  const rest = Array(60).fill(3)
  // The first number decides whether there is a disaster at all: 180 must leave no remainder when
  // divided by `DISASTER_ODDS.months`. The second picks the disaster, and the threes feed whatever
  // it draws.
  disasterPass(city, draws(180, draw, ...rest))
  expect(news(city)[0]).toContain(text)
  // The shock starts at 35 and grows by at least 10, so it reaches its cap of 40 whatever the
  // damage.
  expect([city.stats.disasters, city.mood?.shock]).toEqual([1, 40])
})

test('a town with fewer than 500 people has no disasters', () => {
  const city = openCity({ weather: { kind: 'snow', until: 0 } })
  city.stats.pop = 499
  // The empty script throws at any draw, so the population must be checked before the odds. The
  // snow still ends, because old weather is cleared before that check.
  disasterPass(city, draws())
  expect(city.weather).toBeNull()
})
