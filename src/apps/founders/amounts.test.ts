import { expect, test } from 'vitest'
import { amountOf, wholeSats } from './amounts.ts'

test.each([
  ['20000000', 20_000_000],
  [' 20,000,000 ', 20_000_000],
  ['1.000', 1000],
  ['0', 0],
  ['', null],
  ['0.5', null],
  ['1,00', null],
  ['-5', null],
])('sats typed as %j', (text, sats) => {
  expect(wholeSats(text)).toBe(sats)
})

test('dollars typed with a comma are what they look like', () => {
  expect(amountOf({ text: '58,00', unit: 'usd' }, 4_000_000)).toEqual({ cents: 5800, sats: 232_000_000 })
  expect(amountOf({ text: '1,234.50', unit: 'usd' }, undefined)).toEqual({ cents: 123_450, sats: 0 })
  expect(amountOf({ text: '4,000,000', unit: 'sats' }, 4_000_000)).toEqual({ sats: 4_000_000, cents: 100 })
})
