/*
 * Checks what the tag says about a drag in a city with little money, and where the tag and the
 * lens land on a screen 412 pixels wide.
 */
import { expect, test } from 'vitest'
import type { CityAction } from '../../sim/actions/action.ts'
import { applyAction } from '../../sim/actions/apply.ts'
import { openCity } from '../../sim/samples.testing.ts'
import { lensPlace, priceTag, tagPlace } from './price-tag.ts'

const road = (x0: number, y0: number, x1: number, y1: number): CityAction => ({ k: 'road', x0, y0, x1, y1 })

test('a drag shows the price of all its parts, or why it cannot be built', () => {
  const city = openCity({ funds: 100 })
  // Six tiles and eight at $10 each, with the corner counted twice: $60 and $80 are both within
  // the $100, but $140 is not.
  const bend = [road(2, 2, 7, 2), road(7, 2, 7, 9)]
  const tag = (actions: readonly CityAction[]) => priceTag(city, actions)
  expect(tag([road(2, 2, 4, 2)])).toEqual({ text: '$30', ok: true })
  // The city can pay for each part of the road, but not for both.
  expect(tag(bend)).toEqual({ text: '$140: not enough money', ok: false })
  expect(tag([{ k: 'build', kind: 'coal', x: 5, y: 5 }])).toEqual({ text: '$4,000: not enough money', ok: false })
  applyAction(city, road(2, 2, 7, 2))
  // The first part is refused as already there and adds no cost. Of the other part's three tiles
  // the corner exists, so two are paid for.
  expect(tag([road(2, 2, 7, 2), road(7, 2, 7, 4)])).toEqual({ text: '$20', ok: true })
  expect(tag([road(2, 2, 7, 2)])?.ok).toBe(false)
  expect(tag([{ k: 'doze', x0: 2, y0: 2, x1: 3, y1: 2 }])?.text).toMatch(/^\$\d+ to clear$/)
})

test('the price tag and the lens stay on the screen, and are not hidden by the finger', () => {
  const box = { w: 412, h: 700 }
  expect(tagPlace({ sx: 200, sy: 300 }, '$110', true, box)).toMatchObject({ top: 222 })
  // 50 − 78 would be off the screen, so the tag goes below the finger: 50 + 46 = 96.
  expect(tagPlace({ sx: 200, sy: 50 }, '$110', true, box)).toMatchObject({ top: 96 })
  expect(tagPlace({ sx: 400, sy: 300 }, '$110', false, box)).toMatchObject({ left: 412 - 60 - 6, top: 318 })
  expect(lensPlace({ sx: 200, sy: 400 }, box)).toEqual({ left: 142, top: 198 })
  // Above the price it would start at 200 − 78 − 8 − 116 = −2, so it goes to the left of the
  // finger: 300 − 116 − 44 = 140.
  expect(lensPlace({ sx: 300, sy: 200 }, box)).toEqual({ left: 140, top: 142 })
})
