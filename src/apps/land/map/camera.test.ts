import { expect, test } from 'vitest'
import {
  around,
  cameraOf,
  districtAt,
  FIRST_VIEW,
  isNear,
  ringsInSight,
  shiftOf,
  toScreen,
  toWorld,
  type View,
  wheelBase,
  wheelFactor,
  worldCell,
  zoomed,
} from './camera.ts'
import { Gestures } from './gestures.ts'

const size = { width: 400, height: 700 }
const middle = { x: 200, y: 350 }
const world = worldCell(900_000, size)
const zoom = (view: View, wanted: number, at = middle) => zoomed({ view, size, world, wanted, at })

test.each([
  [25, 80],
  [9, 133],
  [1_000_000, 400 / 1001],
])('%d surveyed districts are shown at %d pixels each', (surveyed, cell) => {
  expect(worldCell(surveyed, size)).toBeCloseTo(cell, 9)
})

test.each([
  [99, 44],
  [9.6, 10],
  [3.2, 3.2],
  [0.1, world],
])('a zoom of %d becomes %d', (wanted, cell) => {
  expect(cameraOf(zoom(FIRST_VIEW, wanted), world).cell).toBeCloseTo(cell, 9)
})

test('zooming keeps the land under the pointer in place, and zooming out fully centres the map on Genesis', () => {
  const at = { x: 37, y: 611 }
  const view = around({ x: -120, y: 40 }, 12)
  const before = toWorld(cameraOf(view, world), size, at)
  const after = toWorld(cameraOf(zoom(view, 31, at), world), size, at)
  expect([after.x, after.y]).toEqual([expect.closeTo(before.x, 9), expect.closeTo(before.y, 9)])
  expect(cameraOf(zoom(view, 0), world)).toMatchObject({ cx: 0.5, cy: 0.5 })
})

test('small steps of a mouse wheel add up, even though the map is drawn in whole pixels', () => {
  let view = around({ x: 0, y: 0 }, 18)
  for (let step = 0; step < 12; step++) {
    const camera = cameraOf(view, world)
    view = zoom(view, wheelBase(view, camera) * wheelFactor({ deltaY: -5, deltaMode: 0 }, size.height))
  }
  expect(view.zoom).toBe(Math.round(18 * Math.exp(60 * 0.0022)))
  expect(wheelFactor({ deltaY: 100, deltaMode: 0 }, 700)).toBeCloseTo(0.8025, 4)
})

test('finds the rings that are in sight, near Genesis and far from it', () => {
  const near = cameraOf(around({ x: 0, y: 0 }, 40), world)
  const far = cameraOf(around({ x: 300, y: 0 }, 40), world)
  expect(ringsInSight(near, size)).toEqual([0, 9])
  expect(ringsInSight(far, size)).toEqual([295, 305])
  expect(districtAt(near, size, middle)).toBe(0)
})

test('a press that hardly moves is a tap, and one that moves far drags the map', () => {
  const view = around({ x: 0, y: 0 }, 20)
  const stage = { view, size, world }
  const hand = new Gestures()
  hand.press(1, middle, stage)
  expect(hand.move(1, { x: 203, y: 353 }, stage)).toBeNull()
  expect(hand.release(1)).toBe(true)
  hand.press(1, middle, stage)
  expect(hand.move(1, { x: 240, y: 350 }, stage)).toMatchObject({ mode: 'region', x: -2, y: 0 })
  expect(hand.release(1)).toBe(false)
})

test('two fingers pinch and never tap, however they are lifted', () => {
  const stage = { view: around({ x: 0, y: 0 }, 10), size, world }
  const hand = new Gestures()
  hand.press(1, { x: 150, y: 350 }, stage)
  hand.press(2, { x: 250, y: 350 }, stage)
  expect(hand.move(2, { x: 350, y: 350 }, stage)?.zoom).toBe(20)
  expect([hand.release(2), hand.release(1)]).toEqual([false, false])
  hand.press(1, middle, stage)
  expect(hand.release(1)).toBe(true)
})

test('the map stays where it is when one of three fingers lifts', () => {
  const stage = { view: around({ x: 0, y: 0 }, 10), size, world }
  const hand = new Gestures()
  hand.press(1, { x: 100, y: 350 }, stage)
  hand.press(2, { x: 150, y: 350 }, stage)
  hand.press(3, { x: 250, y: 350 }, stage)
  hand.release(1)
  expect(hand.move(3, { x: 250, y: 350 }, stage)).toMatchObject({ x: 0, y: 0, zoom: 10 })
  expect(hand.move(3, { x: 350, y: 350 }, stage)?.zoom).toBe(20)
})

test('while the map moves, its last picture stays over the same land, unless it has moved too far', () => {
  const from = { cell: 10, cx: 3, cy: -2, sector: 1 }
  const to = { cell: 12, cx: 5, cy: 1, sector: 1 }
  const before = toScreen(from, size, 7, 7)
  const shift = shiftOf(from, to, size)
  const now = { x: shift.x + before.x * shift.scale, y: shift.y + before.y * shift.scale }
  expect(now).toEqual(toScreen(to, size, 7, 7))
  expect([isNear(shift, size), isNear(shiftOf(from, { ...from, cx: 14 }, size), size)]).toEqual([true, false])
})
