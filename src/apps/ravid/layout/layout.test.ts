/*
 * Checks the city's layout and the rules that work on it: growth by rings, order and height of
 * houses, walking, naming places and casting rays. The tests build small cities from made-up apps
 * and compare exact coordinates, so a change to the layout's measures shows up here.
 */
import { expect, test } from 'vitest'
import { buildingHeight, layOutOasis, lotsByRing, type OasisLayout } from './layout.ts'
import type { OasisApp } from './places.ts'
import { castOasisRay, oasisRayDistance, pickOasisTarget } from './rays.ts'
import { buildingAt, freeSpotNear, nearPlace, oasisBlocked, placeNameAt, slideMove } from './walking.ts'

const app = (id: string, district = 'talk'): OasisApp => ({ id, district, name: id.toUpperCase(), glyph: '', note: '' })
const apps = (many: number) => Array.from({ length: many }, (_, at) => app(`app ${at}`))
/**
 * Throws when the house is missing, so a test fails with the app's id and not later on an
 * undefined value.
 */
const house = ({ buildings }: OasisLayout, id: string) => {
  const found = buildings.find((one) => one.app.id === id)
  if (!found) throw new Error(`No house of ${id}`)
  return found
}

// The counts come in pairs on either side of a limit: 7 apps still fit one ring and 8 need two,
// then 27 and 28, then 55 and 56. Each city has five buildings more than apps.
test('the city grows by rings', () => {
  const sizes = [0, 7, 8, 27, 28, 55, 56].map((many) => {
    const { rings, edge, bound, gates, arena, buildings } = layOutOasis(apps(many))
    expect(buildings).toHaveLength(many + 5)
    return [rings, edge, bound, gates[1]?.x, arena.x]
  })
  // Each ring adds 30 to all four measures. One ring gives 56, 116, 63 and 86; two rings give 86,
  // 146, 93 and 116.
  const [one, two, three, four] = [1, 2, 3, 4].map((n) => [n, 30 * n + 26, 30 * n + 86, 30 * n + 33, 30 * n + 56])
  expect(sizes).toEqual([one, one, two, two, three, three, four])
  expect(
    lotsByRing(1)
      .map(({ i, j }) => `${i},${j}`)
      .join(' '),
  ).toBe('0,-2 1,-2 1,-1 1,0 1,1 0,1 -1,1 -2,1 -2,0 -2,-1 -2,-2 -1,-2')
})

// The second `a` is dropped although its district differs, and the first one keeps its place and
// hue. The slice skips the four buildings that come before the apps; the empty lot comes after
// them.
test('the apps of a district lie side by side, each app has one house, and unknown districts come last', () => {
  const city = layOutOasis([app('z', 'elsewhere'), app('m', 'make'), app('a'), app('b'), app('a', 'you')])
  expect(city.buildings.slice(4).map((one) => [one.app.id, one.i, one.j, one.hue])).toEqual([
    ['a', 1, -2, 205],
    ['b', 1, -1, 205],
    ['m', 1, 0, 145],
    ['z', 1, 1, 0],
    ['oasis:lot', -2, 1, 176],
  ])
})

// The height stops growing at 58, which a million already reaches. A count that is not a number
// gives the same height as 0.
test('busy apps have higher houses', () => {
  expect([0, 99, 1e6, 1e9].map((busy) => buildingHeight(busy, 'abc'))).toEqual([10.9, 27.9, 58, 58])
  const odd = { abc: Number.NaN, def: -5 }
  expect(house(layOutOasis([app('abc')], odd), 'abc').h).toBe(10.9)
})

test('players walk round whatever stands in their way', () => {
  const city = layOutOasis(apps(3))
  // The pairs probe edges: at x = 0, z = 11 is free but 10.8 is blocked, and at z = -63 the gate's
  // middle is open while 5 to its side is not. Three apps make one ring with a bound of 116, so x
  // = 200 lies beyond it.
  const free = [
    [0, 11, true],
    [0, 10.8, false],
    [0, 23.5, true],
    [-15, -40, false],
    [5, -63, false],
    [0, -63, true],
    [city.arena.x, city.arena.z, false],
    [200, 0, false],
  ] as const
  // The point is part of both arrays, so a failed comparison shows which one it was.
  for (const [x, z, isFree] of free) expect([x, z, !oasisBlocked(city, x, z)]).toEqual([x, z, isFree])
  const { cx, cz, w } = house(city, 'app 0')
  // The nearest that a player may get to the house's side. The step starts 0.1 further out and
  // goes 3 towards the house and 2 along it: the first part is stopped, while the second is made
  // in full.
  const wall = cx - w / 2 - 0.4
  const slid = slideMove(city, wall - 0.1, cz, 3, 2)
  expect(slid.x).toBeLessThanOrEqual(wall)
  expect(slid.z).toBeCloseTo(cz + 2)
  // People can walk on the empty lot.
  const lot = house(city, 'oasis:lot')
  expect(oasisBlocked(city, lot.cx, lot.cz)).toBe(false)
  // A house was built where somebody stood.
  const out = freeSpotNear(city, cx, cz)
  expect(oasisBlocked(city, out.x, out.z)).toBe(false)
  expect(Math.hypot(out.x - cx, out.z - cz)).toBeLessThan(10)
})

// With one app the city has one ring and an edge of 56, so x = -100 is outside the city, though
// still within the bound of 116.
test('finds the building that a player stands in front of, and the name of a place', () => {
  const city = layOutOasis([app('varnok')])
  const { stand, door } = house(city, 'varnok')
  expect(buildingAt(city, stand.x, stand.z)?.building?.app.id).toBe('varnok')
  expect(buildingAt(city, 0, -73)).toBeNull()
  expect(buildingAt(city, 0, -70)?.gate?.to).toBe('maze')
  const { arena } = city
  expect(buildingAt(city, arena.stand.x, arena.stand.z)?.arena).toBe(arena)
  const names = [
    [0, 0, 'The Genesis'],
    [arena.stand.x, arena.stand.z, 'By the Arena'],
    [-100, 0, 'Outside the city'],
    [stand.x, stand.z, 'Talk · by VARNOK'],
    [-16, -29, 'The city center · by City hall'],
  ] as const
  for (const [x, z, name] of names) expect(placeNameAt(city, x, z)).toBe(name)
  const target = { building: house(city, 'varnok') }
  // The limit lies between 11 and 13 from the door, measured straight out from it.
  expect([11, 13].map((far) => nearPlace(target, door.x + far * door.nx, door.z + far * door.nz))).toEqual([
    true,
    false,
  ])
})

test('a ray stops at walls, gates, the arena and the ground', () => {
  const city = layOutOasis(apps(2))
  const hall = house(city, 'oasis:hall')
  const north = { x: 0, y: 0, z: -1 }
  const before = { x: hall.cx, y: 2, z: 0 }
  // The ray starts at z = 0 and goes towards negative z, so the distance is the door's z with its
  // sign turned. The normal points back at the player.
  expect(castOasisRay(city, before, north)).toEqual({ t: -hall.door.z, n: { x: 0, y: 0, z: 1 } })
  expect(pickOasisTarget(city, before, north)?.building).toBe(hall)
  expect(castOasisRay(city, { x: 0, y: 20, z: 0 }, { x: 0, y: -1, z: 0 })?.t).toBe(20)
  expect(oasisRayDistance(city, before, { x: 0, y: 1, z: 0 })).toBe(Number.POSITIVE_INFINITY)
  // The first shot goes through the gate, the second one hits its beam.
  expect(oasisRayDistance(city, { x: 0, y: 2, z: -50 }, north)).toBe(Number.POSITIVE_INFINITY)
  // At this height the ray meets the beam at z = -62.1, which is 12.1 from its start at -50.
  expect(oasisRayDistance(city, { x: 0, y: 10, z: -50 }, north)).toBeCloseTo(12.1)
  const { x, z, h, r } = city.arena
  // From straight above, the ray ends on the arena's top, at 40 less its height. From 30 to the
  // side, it ends at 30 less the radius.
  expect(castOasisRay(city, { x, y: 40, z }, { x: 0, y: -1, z: 0 })).toEqual({ t: 40 - h, n: { x: 0, y: 1, z: 0 } })
  expect(castOasisRay(city, { x: x + 30, y: 5, z }, { x: -1, y: 0, z: 0 })).toEqual({
    t: 30 - r,
    n: { x: 1, y: 0, z: 0 },
  })
  const lot = house(city, 'oasis:lot')
  // The empty lot can be picked even though it doesn't block walking, and even from a point in its
  // middle.
  expect(pickOasisTarget(city, { x: lot.cx, y: 2, z: lot.cz }, north)?.building).toBe(lot)
})
