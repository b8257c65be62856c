import { expect, test } from 'vitest'
import { cacheLine } from './cache-line.ts'

test.each([
  [undefined, 'cache:tea#K1'],
  ['', 'cache:tea#K1'],
  ['W2', 'cache:tea#K1.W2'],
])('a cache that is written with %s', (write, line) => {
  expect(cacheLine({ name: 'tea', key: 'K1', write })).toBe(line)
})
