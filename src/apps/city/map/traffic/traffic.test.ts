/*
 * Checks the cars and people on the streets, from the shape of single lanes up to a whole city run
 * for many frames. The larger tests build a small town, call `sync` once so that the traffic knows
 * its roads and homes, and then call `update` in steps of 0.05 seconds. Seeded or constant chance
 * makes each run repeatable.
 */
import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import { openCity, stand } from '../../sim/samples.testing.ts'
import { type Car, newCar, nextWay } from './cars.ts'
import { laneLength, lanePoint, WAYS } from './lanes.ts'
import { CityTraffic, wantedCars } from './traffic.ts'

/** Streets around one block, with a row of homes inside it. */
function town() {
  const city = openCity()
  city.road.fill(0)
  // The four sides share their corners, which makes 40 road tiles. At a traffic of 100 each the
  // sum is 4,000, so 44 cars are wanted.
  for (let at = 10; at <= 20; at++)
    for (const cell of [at * CITY_W + 10, at * CITY_W + 20, 10 * CITY_W + at, 20 * CITY_W + at]) city.road[cell] = 1
  for (let x = 11; x < 19; x += 2) stand(city, 'R2', x, 11)
  city.stats.pop = 5_000
  city.maps.traffic.fill(100)
  city.version++
  return city
}

// People alone give one car per 60, so 300 give 5. Traffic gives one per 90: 4,500 make 50, while
// 90,000 would make 1,000 and are held at the limit of 240.
test.each([
  [480, 0, 8],
  [300, 0, 5],
  [0, 4_500, 50],
  [0, 90_000, 240],
])('a city with %i people and a traffic of %i gets %i cars', (people, traffic, cars) => {
  expect(wantedCars(people, traffic, 240)).toBe(cars)
})

test('lanes join from tile to tile', () => {
  for (const d of WAYS)
    for (const n of WAYS) {
      // The end of a lane, moved back by one step, must be the start of the lane in the next tile,
      // or cars would jump at the border.
      const [u, v] = lanePoint(d, n, 1)
      const [nu, nv] = lanePoint(n, n, 0)
      const steps = [
        [1, 0],
        [0, 1],
        [-1, 0],
        [0, -1],
      ][n] ?? [0, 0]
      expect([u - (steps[0] ?? 0), v - (steps[1] ?? 0)]).toEqual([expect.closeTo(nu), expect.closeTo(nv)])
    }
  const lengths = [laneLength(0, 0), laneLength(0, 1), laneLength(0, 3), laneLength(0, 2)]
  // Going straight, right, left and back: a right turn cuts the near corner and is the shortest.
  expect(lengths.map((length) => length.toFixed(3))).toEqual(['1.000', '0.503', '1.120', '1.332'])
})

test('cars keep to the roads and do not drive through each other', () => {
  const city = town()
  const traffic = new CityTraffic(mulberry32(7))
  traffic.sync(city)
  let moved = 0
  for (let frame = 0; frame < 1_500; frame++) {
    const before = traffic.cars[0]?.t
    traffic.update(0.05, city, 1)
    if (traffic.cars[0]?.t !== before) moved++
  }
  expect(traffic.cars.length).toBeGreaterThan(20)
  expect(moved).toBeGreaterThan(500)
  expect(traffic.cars.filter(({ x, y }) => !city.road[y * CITY_W + x])).toEqual([])
  const lanes = traffic.cars.map(({ x, y, d, t }) => `${x},${y},${d},${t.toFixed(2)}`)
  expect(new Set(lanes).size).toBe(lanes.length)
  expect(traffic.peds.length).toBeGreaterThan(0)
  expect(traffic.peds.filter(({ x, y }) => !city.road[y * CITY_W + x])).toEqual([])
  traffic.update(0.05, city, 0.44)
  expect(traffic.peds).toEqual([])
})

test('a car turns around at a dead end, and a single tile of road has no cars', () => {
  const mask = new Uint8Array(CITY_W * CITY_W)
  const streets = { mask, traffic: new Uint8Array(CITY_W * CITY_W) }
  expect(newCar(streets, 0, 0, () => 0.5)).toBeNull()
  // The value 8 is the bit for west. The car came in heading east, so the way back is its only
  // one.
  mask[CITY_W + 1] = 8
  expect(nextWay(streets, 1, 1, 0, () => 0.5)).toBe(2)
})

test('a car that is stuck behind another moves on after a while', () => {
  const city = town()
  const traffic = new CityTraffic(mulberry32(3))
  traffic.sync(city)
  const car = (t: number, speed: number): Car => ({
    x: 15,
    y: 10,
    d: 0,
    n: 0,
    t,
    v: 0,
    speed,
    cur: 0,
    a: 1,
    out: false,
    stuck: 0,
  })
  // The car in front has speed 0 and is 0.2 tiles ahead, under the 0.3 at which a car stops. After
  // 40 frames the second has waited 2 seconds, less than its patience of 2.5. Another 20 make it
  // 3, and it creeps on.
  traffic.cars.push(car(0.5, 0), car(0.3, 1))
  for (let frame = 0; frame < 40; frame++) traffic.update(0.05, city, 1)
  expect(traffic.cars[1]?.t).toBe(0.3)
  for (let frame = 0; frame < 20; frame++) traffic.update(0.05, city, 1)
  expect(traffic.cars[1]?.t).toBeGreaterThan(0.3)
})
