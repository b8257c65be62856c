/*
 * Checks that typed amounts and whole units convert both ways without rounding, and that
 * unreadable or too fine amounts are refused.
 */
import { expect, test } from 'vitest'
import { fromUnits, toUnits } from './amounts.ts'

test.each([
  ['1.5', 9, 1_500_000_000n],
  [' .5 ', 9, 500_000_000n],
  ['1.', 6, 1_000_000n],
  ['0', 8, 0n],
  ['0.00089088', 9, 890_880n],
] as const)('the text "%s" with %i decimal places is read as %s units', (text, decimals, units) =>
  expect(toUnits(text, decimals)).toBe(units),
)

// A lone dot fits the pattern in `toUnits`, but leaves no digits; the check for empty text catches
// it.
test.each(['', '.', '1e3', '-1', '1,5', '0x1', '1 0'])('"%s" is not an amount', (text) =>
  expect(() => toUnits(text, 6)).toThrow('That is not an amount.'),
)

test('an amount with more decimal places than its coin has is refused', () =>
  expect(() => toUnits('0.1234567', 6)).toThrow('That coin goes to 6 places.'))

test.each([
  [1_500_000_000n, 9, '1.5'],
  [890_880n, 9, '0.00089088'],
  [-5n, 2, '-0.05'],
  [0n, 18, '0'],
  [1_000n, 2, '10'],
] as const)('%s units with %i decimal places are shown as %s', (units, decimals, text) =>
  expect(fromUnits(units, decimals)).toBe(text),
)
