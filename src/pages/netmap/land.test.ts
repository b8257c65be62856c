import { expect, test } from 'vitest'
import { ballPoint, landDots } from './land.ts'

const dots = landDots()

/** Whether there is a dot within two degrees of a place. */
function hasDot(lon: number, lat: number): boolean {
  const place = ballPoint(lon, lat)
  for (let i = 0; i < dots.length; i += 3) {
    const dot = dots.subarray(i, i + 3)
    if (Math.hypot(...place.map((value, axis) => value - (dot[axis] ?? 0))) < 0.035) return true
  }
  return false
}

test.each([
  ['Alaska', -155, 68, true],
  ['Asia beyond the date line', -176, 67, true],
  ['the Norwegian Sea', 0, 68, false],
])('the globe has land in %s: %s, %s, %s', (_, lon, lat, isLand) => {
  expect(hasDot(lon, lat)).toBe(isLand)
})
