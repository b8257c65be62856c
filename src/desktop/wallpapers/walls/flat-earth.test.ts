/*
 * Checks where places lie on the flat map, and where the sun and the moon stand at given times.
 */
import { expect, test } from 'vitest'
import { polarPoint } from '../globe/polar-point.ts'
import { moonAt, sunAt } from './flat-earth.ts'

test.each([
  [0, 90, [0, 0]],
  [0, -90, [0, 1]],
  [90, 0, [0.5, 0]],
  [180, 0, [0, -0.5]],
])('the flat earth has a place for longitude %i, latitude %i', (longitude, latitude, [x = 0, y = 0]) => {
  const [atX, atY] = polarPoint(longitude, latitude)
  expect(atX).toBeCloseTo(x)
  expect(atY).toBeCloseTo(y)
})

test('the sun begins above the pole and the moon below it; half a day later the sun is below', () => {
  // Canvas y grows downwards, hence the minus: sunAt(0) has an angle of -90 degrees, which gives a
  // height of 1.
  const heightOf = ([angle]: [number, number]) => -Math.sin(angle)
  expect(heightOf(sunAt(0))).toBeCloseTo(1)
  expect(heightOf(moonAt(0))).toBeCloseTo(-1)
  expect(heightOf(sunAt(24))).toBeCloseTo(-1)
})
