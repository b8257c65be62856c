/*
 * Compares what the player is shown during a drag with what the city then does. Labels and tile
 * marks come from `previewOf`, the real charge from `applyAction`, and the actions sent on release
 * from `actionsToSend`. Most of the tests share one bent road, whose corner belongs to two actions
 * and must be neither charged nor counted twice.
 */
import { expect, test } from 'vitest'
import type { CityAction } from '../../sim/actions/action.ts'
import { applyAction } from '../../sim/actions/apply.ts'
import { openCity, stand } from '../../sim/samples.testing.ts'
import type { CityState } from '../../sim/state.ts'
import { actionsToSend, previewOf } from './preview.ts'

const run = (x0: number, y0: number, x1: number, y1: number): CityAction => ({ k: 'road', x0, y0, x1, y1 })
/**
 * Five tiles across and four down share the corner at 5, 1, which makes 8 tiles. At $10 each that
 * is $80, not $90.
 */
const bend = [run(1, 1, 5, 1), run(5, 1, 5, 4)]

const cases: [string, CityAction[], Partial<CityState>, string][] = [
  ['a bent road costs its corner once', bend, {}, '$80'],
  ['a road that is there costs nothing', [run(30, 29, 32, 29)], {}, 'Already there'],
  ['a road stops at a building', [run(1, 20, 12, 20)], {}, '! A building is in the way.'],
  ['a road that the city can only partly pay for is refused', bend, { funds: 50 }, '! Not enough money.'],
  ['a zone shows its price', [{ k: 'zone', x0: 1, y0: 1, x1: 2, y1: 1, z: 1 }], {}, '$10'],
  ['removing a zone is free', [{ k: 'zone', x0: 1, y0: 40, x1: 1, y1: 40, z: 0 }], {}, 'Free'],
  ['a building shows its name and price', [{ k: 'build', kind: 'school', x: 1, y: 1 }], {}, 'Schoolhouse $600'],
  ['a building of a later era is refused', [{ k: 'build', kind: 'plaza', x: 1, y: 1 }], {}, '! Not until the 1950s.'],
]
test.each(cases)('%s', (_, actions, changes, label) => {
  const city = openCity(changes)
  // Stands across row 20, where the third case draws its road. The other cases stay clear of it.
  stand(city, 'clinic', 8, 20)
  // Zones the tile at 1, 40, so that the case that removes a zone has one to remove.
  city.zone[40 * 64 + 1] = 1
  const shown = previewOf(city, actions)?.label
  expect(`${shown?.bad ? '! ' : ''}${shown?.text}`).toBe(label)
})

test('the preview marks each tile that the city cannot pay for', () => {
  const tiles = previewOf(openCity({ funds: 50 }), bend)?.tiles
  // The cost adds up along the road: the fifth tile brings it to exactly 50, which is still
  // allowed, and the sixth to 60.
  expect(tiles?.map(({ ok }) => ok)).toEqual([true, true, true, true, true, false, false, false])
})

test('the price in the preview is what the city pays', () => {
  const city = openCity()
  city.terrain.fill(1)
  const before = city.funds
  // The price has to be read before the actions are applied, since they change both the roads and
  // the funds.
  const text = previewOf(city, bend)?.label.text
  for (const action of bend) expect(applyAction(city, action).ok).toBe(true)
  expect(text).toBe(`$${before - city.funds}`)
})

test('when the preview refuses a drag, no part of it is built, not even one that the city could pay for', () => {
  const city = openCity()
  stand(city, 'clinic', 5, 3)
  // The clinic blocks only the second run. The first could be built, so it is held back, and the
  // blocked one is sent to make the city give its reason.
  expect(actionsToSend(city, bend, true)).toEqual([bend[1]])
  // The city can pay for each part of the road, but not for both.
  expect(actionsToSend(openCity({ funds: 60 }), bend, true)).toEqual([])
  const road = openCity()
  // Covers the whole first run, on row 1, so only the second is left to send.
  for (let x = 1; x <= 5; x++) road.road[64 + x] = 1
  expect(actionsToSend(road, bend, false)).toEqual([bend[1]])
})
