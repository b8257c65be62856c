/*
 * Checks the streets without drawing them: where a walker can go, where a walk begins, how cars
 * choose their way and wait, and how colours and boxes are read by the mesh code. The tests of
 * walks build a whole scene from a grown town, then ask its obstacles, start and lookups. Two
 * tests overwrite the town's roads, so each test grows its own town. The tests of driving use a
 * small road grid instead, filled once as the file loads.
 */
import { expect, test } from 'vitest'
import { CITY_W, TERRAIN_WATER } from '../sim/rules/map.ts'
import { createStreetCars, driveCar, nextStreet, type StreetCar } from './cars.ts'
import { cssRgb } from './mesh/colours.ts'
import { STREET_TILE, StreetMeshBuilder } from './mesh/mesh-builder.ts'
import { buildStreetScene } from './scene/scene.ts'
import { streetTown } from './street-town.testing.ts'

/**
 * The inverse of `tileOf`: `tileOf(middle(5))` is 5.
 */
const middle = (tile: number) => (tile + 0.5) * STREET_TILE
const tileOf = (at: number) => Math.floor(at / STREET_TILE)

/** The shortest way along the roads to the map's edge. */
function wayOut(road: Uint8Array, from: number): number[] {
  // Also serves as the queue: a Map's loop goes on to entries added during it, in the order they
  // were added. Cells are thus visited nearest first, and the first one on the edge ends a
  // shortest way.
  const ways = new Map([[from, [from]]])
  for (const [cell, way] of ways) {
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    // Returning here also keeps the neighbours below within the map: `cell + 1` cannot slip into
    // the next row.
    if (x === 0 || y === 0 || x === CITY_W - 1 || y === CITY_W - 1) return way
    for (const next of [cell - CITY_W, cell + 1, cell + CITY_W, cell - 1])
      if (road[next] && !ways.has(next)) ways.set(next, [...way, next])
  }
  return []
}

test.each([0, 1, 2, 3] as const)(
  'in era %i, players can walk from the town hall to the edge of town, but not through walls',
  (era) => {
    const { city, plot } = streetTown(era)
    const { obstacles, start } = buildStreetScene(city, plot, null)
    // A copy, because `start` is needed again for the walk to the town hall.
    const at = { x: start.x, z: start.z }
    /** Takes steps as long as those of somebody who runs while the device only draws ten frames a second. */
    const walkTo = (x: number, z: number, strides: number) => {
      // A stride of 0.73 is shorter than the 0.8 that counts as arrived, so no stride can jump
      // past the goal. The limit on strides ends a walk that is held up by a wall.
      for (let stride = 0; stride < strides && Math.hypot(x - at.x, z - at.z) > 0.8; stride++) {
        const far = Math.hypot(x - at.x, z - at.z)
        Object.assign(at, obstacles.step(at.x, at.z, ((x - at.x) / far) * 0.73, ((z - at.z) / far) * 0.73))
        if (obstacles.blocked(at.x, at.z)) throw new Error(`Stuck in something at ${at.x}, ${at.z}.`)
      }
      return Math.hypot(x - at.x, z - at.z) <= 0.8
    }
    const way = wayOut(city.road, tileOf(at.z) * CITY_W + tileOf(at.x))
    // `wayOut` returns an empty list if it finds no way, and the loop below would then check
    // nothing.
    expect(way.length).toBeGreaterThan(8)
    for (const cell of way) expect(walkTo(middle(cell % CITY_W), middle(Math.floor(cell / CITY_W)), 40)).toBe(true)

    // No way leads into the town hall.
    Object.assign(at, { x: start.x, z: start.z })
    expect(walkTo(320, 320, 60)).toBe(false)
  },
)

test('a walk begins on the road beside the chosen building, and faces it', () => {
  const { city, plot } = streetTown(2)
  const hall = buildStreetScene(city, plot, null)
  expect(city.road[tileOf(hall.start.z) * CITY_W + tileOf(hall.start.x)]).toBe(1)
  expect(hall.placeAt(34, 32)).toBe('On the road by Civic center')
  // With a yaw of 0 the walker faces towards negative z, hence the minus signs: this point is 20
  // units straight ahead.
  const x = hall.start.x - 20 * Math.sin(hall.start.yaw)
  const z = hall.start.z - 20 * Math.cos(hall.start.yaw)
  expect(hall.buildingOn(tileOf(x), tileOf(z))?.kind).toBe('seat')
  expect(hall.placeAt(-1, 5)).toBe('Out past the city')
  // The walk must not begin on this new street: from there, other buildings would hide the hall.
  city.road[26 * CITY_W + 32] = 1
  expect(buildStreetScene(city, plot, null).start).toEqual(hall.start)

  // Without any road, the walk falls back to the middle of the chosen tile.
  city.road.fill(0)
  const { start } = buildStreetScene(city, plot, { x: 5, y: 6 })
  expect(start).toEqual({ x: middle(5), z: middle(6), yaw: 0 })
})

test('players cannot walk into water or off the map', () => {
  const { city, plot } = streetTown(0)
  const { obstacles } = buildStreetScene(city, plot, null)
  const lake = city.terrain.indexOf(TERRAIN_WATER)
  expect(obstacles.blocked(middle(lake % CITY_W), middle(Math.floor(lake / CITY_W)))).toBe(true)
  // 0.4 is still on the map: the edge blocks a little before 0.
  expect(obstacles.blocked(0.4, 300)).toBe(true)
})

/** A road from west to east with an arm to the south in its middle. */
const road = new Uint8Array(CITY_W * CITY_W)
// The arms meet at tile 15, 5; the road ends at 10, 5 and 20, 5 and 15, 9.
for (let x = 10; x <= 20; x++) road[5 * CITY_W + x] = 1
for (let y = 5; y <= 9; y++) road[y * CITY_W + 15] = 1

test('cars turn back only where a road ends, and choose among the other ways at a crossing', () => {
  const [east, south, west] = [1, 2, 3] as const
  expect(nextStreet({ road }, 12, 5, east, 0)).toBe(east)
  expect(nextStreet({ road }, 20, 5, east, 0)).toBe(west)
  // Forty salts, so that both ways turn up. The set must not hold west, the way back.
  const taken = new Set(Array.from({ length: 40 }, (_, salt) => nextStreet({ road }, 15, 5, east, salt)))
  expect(taken).toEqual(new Set([east, south]))
})

test('a car waits for somebody in its lane, and a moment longer', () => {
  const car: StreetCar = { x: 12, y: 5, d: 1, t: 0, speed: 8, wait: 0 }
  // Ahead of the car, and to the south of the road's middle, where cars going east drive.
  const inLane = { x: middle(12) + 3, z: middle(5) + 1.7 }
  const away = { x: 0, z: 0 }
  expect(driveCar(car, { road }, 0.1, inLane, 0)).toBe(false)
  const waits = Array.from({ length: 6 }, () => driveCar(car, { road }, 0.1, away, 0))
  // The car must stand for at least three more steps of 0.1. If it never drives on, `indexOf`
  // gives -1, which fails as well.
  expect(waits.indexOf(true)).toBeGreaterThanOrEqual(3)
  expect(car.t).toBeGreaterThan(0)
})

test('a city with fewer than three tiles of road has no cars', () => {
  const { city } = streetTown(1)
  expect(createStreetCars(city).count).toBe(70)
  city.road.fill(0, 0)
  // Two tiles, one short of the least that gets cars.
  city.road[70] = city.road[71] = 1
  expect(createStreetCars(city).count).toBe(0)
})

test.each([
  ['rgba(30,40,60,.8)', [30, 40, 60]],
  ['#f2e08a', [242, 224, 138]],
  ['red', null],
])('the colour %s is read as %j', (text, rgb) => expect(cssRgb(text)).toEqual(rgb))

test('a box without height is drawn as a flat sheet, and a box without any area not at all', () => {
  const counts = (
    [
      [0, 0],
      [1, 0],
      [-1, 2],
    ] as const
  ).map(([x, y]) => {
    const builder = new StreetMeshBuilder()
    builder.box([0, 0, 0], [x, y, 1], [9, 9, 9], [9, 9, 9])
    return builder.count
  })
  // No area gives nothing, a sheet two triangles, and a box with height five faces of two each,
  // even when its width runs backwards.
  expect(counts).toEqual([0, 2, 10])
})
