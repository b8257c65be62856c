/*
 * Checks typed amounts against one fixed rate, and against 0 for an unknown rate.
 */
import { expect, test } from 'vitest'
import { satsOf, typedIn } from './typed-money.ts'

/** Satoshis for a dollar. */
const RATE = 4_000_000

test('dollars, BSV and sats are turned into satoshis, and dollars need a rate for that', () => {
  // The comma marks decimals in '0,29' but groups thousands in '1,000'.
  const paid = [
    satsOf('3', 'usd', RATE),
    satsOf('0,29', 'bsv', RATE),
    satsOf('1,000', 'sats', 0),
    satsOf('3', 'usd', 0),
  ]
  expect(paid).toEqual([12_000_000, 29_000_000, 1_000, 0])
})

test('an amount stays the same money in another unit', () => {
  // 0.5 BSV is 50,000,000 satoshis; divided by 4,000,000 that gives 12.5, padded to two decimals.
  expect(typedIn('0,5', ['bsv', 'usd'], RATE)).toBe('12.50')
  expect(typedIn('12.5', ['usd', 'sats'], RATE)).toBe('50000000')
  expect(typedIn('1234', ['sats', 'bsv'], 0)).toBe('0.00001234')
  // Both texts come to 0 satoshis, so `typedIn` hands them back untouched.
  expect([typedIn('', ['bsv', 'usd'], RATE), typedIn('0.', ['bsv', 'usd'], RATE)]).toEqual(['', '0.'])
})
