/*
 * Checks the numbers in the drawn path, and which point `nearest` picks.
 */
import { expect, test } from 'vitest'
import { nearest, pathOf } from './path.ts'

test("a chart's line stays inside its drawing, and a flat one runs through the middle", () => {
  const drawing = { width: 64, height: 18, margin: 1, range: [0, 100] as const }
  // The margin leaves 16 of 18 units, so 0 lands at 17 and 100 at 1; 250 is held at 1.
  expect(pathOf([0, 0.5, 1], [0, 100, 250], drawing)).toBe('M0 17L32 1L64 1')
  expect(pathOf([0, 1], [7, 7], { ...drawing, range: [7, 7] })).toBe('M0 9L64 9')
})

test('a finger between two points of a chart picks the nearer one, or the earlier one if both are as near', () => {
  // 30 is 10 away from both 20 and 40, so index 1 stays.
  expect([nearest([10, 20, 40], 14), nearest([10, 20, 40], 30), nearest([10, 20, 40], 31)]).toEqual([0, 1, 2])
})
