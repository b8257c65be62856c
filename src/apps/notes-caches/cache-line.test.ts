/*
 * Checks that a write key follows a dot, and that an undefined or empty one adds nothing.
 */
import { expect, test } from 'vitest'
import { cacheLine } from './cache-line.ts'

test.each([
  [undefined, 'cache:tea#K1'],
  ['', 'cache:tea#K1'],
  ['W2', 'cache:tea#K1.W2'],
])('writes the line of a cache with the write key "%s"', (write, line) => {
  expect(cacheLine({ name: 'tea', key: 'K1', write })).toBe(line)
})
