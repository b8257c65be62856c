import { expect, test } from 'vitest'
import { fromUnits, toUnits } from './amounts.ts'

test.each([
  ['1.5', 9, 1_500_000_000n],
  [' .5 ', 9, 500_000_000n],
  ['1.', 6, 1_000_000n],
  ['0', 8, 0n],
  ['0.00089088', 9, 890_880n],
] as const)('%s at %i places', (text, decimals, units) => expect(toUnits(text, decimals)).toBe(units))

test.each(['', '.', '1e3', '-1', '1,5', '0x1', '1 0'])('"%s" is no amount', (text) =>
  expect(() => toUnits(text, 6)).toThrow('That is not an amount.'),
)

test('a coin has only so many places', () =>
  expect(() => toUnits('0.1234567', 6)).toThrow('That coin goes to 6 places.'))

test.each([
  [1_500_000_000n, 9, '1.5'],
  [890_880n, 9, '0.00089088'],
  [-5n, 2, '-0.05'],
  [0n, 18, '0'],
  [1_000n, 2, '10'],
] as const)('%s at %i places reads %s', (units, decimals, text) => expect(fromUnits(units, decimals)).toBe(text))
