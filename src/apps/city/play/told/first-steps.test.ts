/*
 * Plays a new city forward with real actions and weekly ticks, and compares the tool that
 * firstStep offers after each stage. Each build does what the step before it asked for, so the
 * stages share one city and only work in this order.
 */
import { expect, test } from 'vitest'
import type { CityAction } from '../../sim/actions/action.ts'
import { applyAction } from '../../sim/actions/apply.ts'
import { openCity } from '../../sim/samples.testing.ts'
import { tickCity } from '../../sim/tick.ts'
import { firstStep } from './first-steps.ts'

test('a new mayor is told one step after another, until homes and jobs have power and roads', () => {
  const city = openCity({ funds: 20_000 })
  const build = (...actions: CityAction[]) => {
    // A refused action fails here at once, and not later as a puzzling wrong step.
    for (const action of actions) expect(applyAction(city, action)).toMatchObject({ ok: true })
  }
  const told = () => firstStep(city)?.tool
  expect(told()).toEqual({ k: 'zone', z: 1 })
  build({ k: 'zone', z: 1, x0: 35, y0: 35, x1: 41, y1: 36 })
  expect(told()).toEqual({ k: 'build', kind: 'coal' })
  build({ k: 'build', kind: 'coal', x: 24, y: 44 })
  // No road is asked for first, because some of the zoned homes already lie near one.
  expect(told()).toEqual({ k: 'wire' })
  build({ k: 'wire', x0: 27, y0: 44, x1: 35, y1: 44 }, { k: 'wire', x0: 35, y0: 37, x1: 35, y1: 43 })
  for (let week = 0; week < 8; week++) tickCity(city)
  // Work is asked for only once some home ground near a road has power.
  expect(told()).toEqual({ k: 'zone', z: 7 })
  build({ k: 'zone', z: 7, x0: 50, y0: 50, x1: 52, y1: 52 })
  expect(told()).toEqual({ k: 'road' })
  build({ k: 'road', x0: 49, y0: 50, x1: 49, y1: 52 })
  expect(told()).toEqual({ k: 'wire' })
  build({ k: 'wire', x0: 36, y0: 44, x1: 53, y1: 44 }, { k: 'wire', x0: 53, y0: 45, x1: 53, y1: 52 })
  for (let week = 0; week < 8; week++) tickCity(city)
  expect(told()).toBeUndefined()
})
