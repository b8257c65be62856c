/*
 * Checks the arithmetic that keeps the chat's box inside the window.
 */
import { expect, test } from 'vitest'
import { type BoxPlace, clampPlace, placeOverKey, type Room } from './place.ts'

const ROOM: Room = { width: 1280, height: 800 }

// Without `w` and `h` the usual 540 by 640 counts: x = 5000 becomes 1280 - 540 - 8 = 732.
test.each<[string, BoxPlace, Room, BoxPlace]>([
  ['as it is', { x: 100, y: 50 }, ROOM, { x: 100, y: 50 }],
  ['out of sight', { x: 5000, y: -40 }, ROOM, { x: 732, y: 8 }],
  ['wider than the window', { x: 300, y: 50, w: 900 }, { width: 800, height: 800 }, { x: 8, y: 50, w: 784 }],
  [
    'in a window that is too small',
    { x: 0, y: 0, w: 600, h: 500 },
    { width: 300, height: 300 },
    { x: 8, y: 8, w: 380, h: 360 },
  ],
])('the chat box is kept inside the window: %s', (_, place, room, expected) => {
  expect(clampPlace(place, room)).toEqual(expected)
})

// The first key's middle, 1165, is right of 640, so the right sides align: 1180 - 540 = 640.
test.each([
  [{ from: 1150, to: 1180 }, 640],
  [{ from: 40, to: 80 }, 40],
  [null, 728],
])('the chat box opens above its key at %o', (key, x) => {
  expect(placeOverKey(key, ROOM)).toEqual({ x, y: 114 })
})
