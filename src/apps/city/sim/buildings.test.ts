import { expect, test } from 'vitest'
import { buildingName, findBuilding, placeBuilding, removeBuilding, setBuildingState } from './buildings.ts'
import { addEvent } from './city.ts'
import { newSampleCity } from './samples.testing.ts'
import type { CityBuilding } from './state.ts'

const [seat] = newSampleCity().buildings
if (!seat) throw new Error('A city without a seat.')
const house = { ...seat, kind: 'R1', x: 2, y: 2, w: 1, h: 1, z: 1, v: 2 }

test('a new city has its town hall, the street around it, and the roads out of town', () => {
  const city = newSampleCity()
  expect(city).toMatchObject({ nextId: 2, version: 2, buildings: [{ id: 1, kind: 'seat', power: 1 }], events: [] })
  expect(city.bld.filter((id) => id === 1)).toHaveLength(16)
  const edges = [32, 63 * 64 + 32, 32 * 64, 32 * 64 + 63]
  expect([29 * 64 + 29, 34 * 64 + 34, ...edges].every((cell) => city.road[cell] && city.given[cell])).toBe(true)
})

test('buildings keep their order and ids when one of them is removed', () => {
  const city = newSampleCity()
  const [first, second, third] = [2, 4, 6].map((x) => placeBuilding(city, { ...house, x }))
  if (second) removeBuilding(city, second)
  expect(findBuilding(city, 3)).toBeUndefined()
  expect([findBuilding(city, 2), findBuilding(city, 4)]).toEqual([first, third])
  expect([...city.bld.subarray(2 * 64 + 2, 2 * 64 + 7)]).toEqual([2, 0, 0, 0, 4])
})

test('setting a building to the state that it already has changes nothing', () => {
  const city = newSampleCity()
  const building = placeBuilding(city, house)
  city.tick = 9
  const { version } = city
  setBuildingState(city, building, 'ok')
  expect([building.since, city.version]).toEqual([0, version])
  setBuildingState(city, building, 'rubble')
  expect([building.since, city.version]).toEqual([9, version + 1])
})

const names: [Partial<CityBuilding>, number | undefined, string][] = [
  [seat, 2, 'Civic center'],
  [house, 3, 'Queen Anne house'],
  [{ ...house, z: 9, w: 1 }, undefined, 'Dense industrial'],
  [{ ...house, kind: 'base', z: 0, era: 1 }, 0, 'Barracks'],
]
test.each(names)('a building is named after its kind and era (case %#)', (building, era, name) => {
  expect(buildingName({ ...seat, ...building }, era)).toBe(name)
})

test('a city keeps only its newest 60 events', () => {
  const city = newSampleCity()
  for (let n = 0; n < 61; n++) addEvent(city, 'fire', String(n))
  expect([city.events.length, city.events[0]?.text]).toEqual([60, '1'])
})
