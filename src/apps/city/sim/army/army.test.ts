import { expect, test } from 'vitest'
import { placeBuilding } from '../buildings.ts'
import { newSampleCity } from '../samples.testing.ts'
import type { CityState } from '../state.ts'
import { cleanArmy, finishTraining, raidEdge, sendHomeOverflow } from './army.ts'

/** A city with one finished base. */
function garrison(changes: Partial<CityState>): CityState {
  const city = newSampleCity()
  const [seat] = city.buildings
  if (seat) placeBuilding(city, { ...seat, kind: 'base', x: 2, y: 2 })
  return Object.assign(city, changes)
}

test('recruits join the army when their training ends, and the news tells of each group', () => {
  const drill = [
    { kind: 'archer', n: 5, done: 8 },
    { kind: 'brute', n: 1, done: 8 },
    { kind: 'militia', n: 2, done: 9 },
  ] as const
  const city = garrison({ tick: 8, drill: drill.map((batch) => ({ ...batch })) })
  finishTraining(city)
  expect(city).toMatchObject({ army: { militia: 0, archer: 5, brute: 1 }, drill: [{ kind: 'militia', n: 2 }] })
  expect(city.events.map(({ text }) => text)).toEqual(['5 riflemen join the army.', '1 sapper joins the army.'])
})

test.each([
  [{ militia: 25, archer: 0, brute: 0 }, 20, { militia: 25, archer: 0, brute: 0 }, 5, '15 troops are sent home'],
  [{ militia: 12, archer: 20, brute: 1 }, 0, { militia: 12, archer: 18, brute: 0 }, 0, '3 troops are sent home'],
  [{ militia: 30, archer: 0, brute: 1 }, 0, { militia: 30, archer: 0, brute: 0 }, 0, '1 troop is sent home'],
  [{ militia: 30, archer: 0, brute: 0 }, 0, { militia: 30, archer: 0, brute: 0 }, 0, undefined],
])(
  'a base has room for 30 troops, and the others are sent home: %j and %i recruits',
  (army, recruits, left, training, news) => {
    const city = garrison({ army, drill: recruits ? [{ kind: 'archer', n: recruits, done: 9 }] : [] })
    sendHomeOverflow(city)
    expect(city.army).toEqual(left)
    expect(city.drill.reduce((sum, { n }) => sum + n, 0)).toBe(training)
    expect(city.events.at(-1)?.text).toBe(news && `${news}: the bases have no room for them.`)
  },
)

test('raiders enter a city from the side on which their own city lies', () => {
  expect([raidEdge(3, -5), raidEdge(-4, 4), raidEdge(0, 2), raidEdge(0, 0), raidEdge(2, 1)].join('')).toBe('sensw')
})

test('an army is read from any value, with zero for what is missing or negative', () => {
  expect(cleanArmy({ militia: '7.9', archer: -2 })).toEqual({ militia: 7, archer: 0, brute: 0 })
  expect(cleanArmy(null)).toEqual({ militia: 0, archer: 0, brute: 0 })
})
