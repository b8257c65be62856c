/*
 * Checks in exact units how power and water spread through a city and run short, and how many map
 * edges the roads reach. The passes write their results into the buildings and the stats, so a
 * test that changes the map has to run the pass again before it reads them.
 */
import { expect, test } from 'vitest'
import { applyAction } from '../../actions/apply.ts'
import { TERRAIN_WATER } from '../../rules/map.ts'
import { openCity, stand } from '../../samples.testing.ts'
import type { CityState } from '../../state.ts'
import { countRoadWays } from '../roads.ts'
import { powerPass, reachesPower } from './power.ts'
import { waterPass, waterUse } from './water.ts'

const line = (city: CityState, k: 'road' | 'wire', x0: number, y0: number, x1: number, y1: number) =>
  expect(applyAction(city, { k, x0, y0, x1, y1 }).ok).toBe(true)

test('if there is too little power, the nearest buildings get it, and none after the first that needs too much', () => {
  const city = openCity()
  const plant = stand(city, 'wind', 2, 2, { power: 0 })
  // Houses need 18% of their capacity: 18 of the plant's 100 units, then 90, which is too much, then 3, which would
  // still fit.
  const houses = [stand(city, 'R2', 3, 2, { cap: 100 }), stand(city, 'R3', 5, 2, { cap: 500 })]
  const last = stand(city, 'R2', 8, 2, { cap: 20 })
  const apart = stand(city, 'R1', 20, 2, { w: 1, h: 1 })
  powerPass(city)
  expect([plant, ...houses, last, apart].map(({ power }) => power)).toEqual([1, 1, 0, 0, 0])
  // The first house leaves 82 of the 100 units, and the next one needs 90, so only 18 are used.
  // The third dark building is the one apart, which no plant reaches.
  expect(city.stats).toMatchObject({ power: [18, 100], dark: 3 })
  // Being joined to a plant is not the same as having power: 8,2 is joined, though its house is
  // dark.
  expect([reachesPower(city, 8, 2), reachesPower(city, 20, 2)]).toEqual([true, false])
})

test('a road separates two power networks, and a power line across it joins them', () => {
  const city = openCity()
  stand(city, 'wind', 2, 2)
  const house = stand(city, 'R1', 4, 2)
  line(city, 'road', 3, 0, 3, 9)
  powerPass(city)
  expect(house.power).toBe(0)
  // A road cell does not conduct by itself. The wire makes this one cell conduct, which is enough
  // to join both sides.
  line(city, 'wire', 3, 2, 3, 2)
  powerPass(city)
  expect(house.power).toBe(1)
})

// Weather that lasts until tick 4 is already over at tick 4, so the last case gives full output.
test.each([
  [null, [], 2_000],
  [{ kind: 'snow', until: 9 }, [], 1_200],
  [{ kind: 'snow', until: 9 }, ['snow'], 1_600],
  [{ kind: 'snow', until: 4 }, [], 2_000],
] as const)('in the weather %j, with the ordinances %j, a coal plant makes %i', (weather, ordinances, made) => {
  const city = openCity({ tick: 4, weather, ordinances: [...ordinances] })
  stand(city, 'coal', 2, 2)
  powerPass(city)
  expect(city.stats.power[1]).toBe(made)
})

test('pumps fill the roads they touch, twice as much beside open water', () => {
  const city = openCity()
  line(city, 'road', 2, 5, 9, 5)
  stand(city, 'pump', 2, 4)
  stand(city, 'pump', 1, 6)
  const dark = stand(city, 'tower', 9, 4, { power: 0 })
  const tower = stand(city, 'R3', 5, 6, { cap: 1_000 })
  const far = stand(city, 'R3', 5, 20)
  waterPass(city)
  // The second pump meets the road at a corner only.
  expect(city.stats).toMatchObject({ water: [200, 2_000], dry: 1 })
  expect([tower.water, far.water, dark.water]).toEqual([1, 0, 1])
  // This is the cell at 1,3, which meets the pump at 2,4 at a corner only. That is enough for open
  // water, though not for a road.
  city.terrain[3 * 64 + 1] = TERRAIN_WATER
  waterPass(city)
  expect(city.stats.water[1]).toBe(4_000)
})

test('a city uses more water in a heat wave, and less if it saves water', () => {
  const city = openCity({ weather: { kind: 'heat', until: 9 } })
  const tower = stand(city, 'R3', 5, 6, { cap: 200 })
  expect(waterUse(city, tower)).toBe(56)
  city.ordinances = ['conserve']
  // Saving is applied before the heat, and both round down: 40 becomes 32, and 32 * 140 / 100 =
  // 44.8 becomes 44.
  expect(waterUse(city, tower)).toBe(44)
})

test('only roads that reach the town hall count as ways out of town', () => {
  const city = openCity()
  expect(countRoadWays(city)).toBe(4)
  // Clears the roads from row 36 down. The new road along the bottom touches three edges but is
  // not joined to the hall, so the bottom edge no longer counts.
  city.road.fill(0, 36 * 64)
  line(city, 'road', 0, 63, 63, 63)
  expect(countRoadWays(city)).toBe(3)
})
