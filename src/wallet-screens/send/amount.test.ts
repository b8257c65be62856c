import { expect, test } from 'vitest'
import { feeText } from './amount.ts'

test.each([
  [0.4, 'under 1 cent'],
  [1, '1 cent'],
  [98.2, '99 cents'],
  [99.2, '$0.99'],
  [120, '$1.20'],
])('a fee worth %d cents reads "%s"', (cents, text) => {
  expect(feeText(cents * 1_000_000, 1)).toBe(text)
})
