/*
 * Pins the texts at the values where their form changes, such as 44 and 45 seconds; each row pairs
 * a finished text with the expected one.
 */
import { expect, test } from 'vitest'
import { districtDirection, formatAgo, formatCityDate, formatCityMoney, formatCityMoneyShort } from './words.ts'

/**
 * 35 hours are still told in hours; 36 are 1.5 days, rounded to 2.
 */
const MINUTE = 60_000
test.each([
  [formatCityMoney(-0.4), '-$0'],
  [formatCityMoney(1234.5), '$1,235'],
  [formatCityMoneyShort(2_500_000), '$2.5M'],
  [formatCityMoneyShort(12_000_000), '$12M'],
  [formatCityMoneyShort(-150_000), '-$150k'],
  [formatCityMoneyShort(99_999), '$99,999'],
  [formatCityDate({ year: 1884, month: 14 }), 'Dec 1884'],
  [formatAgo(44_000), 'just now'],
  [formatAgo(45_000), '1 min ago'],
  [formatAgo(35 * 60 * MINUTE), '35 hr ago'],
  [formatAgo(36 * 60 * MINUTE), '2 days ago'],
  [districtDirection(3, -1), '3 districts north-east'],
  [districtDirection(0, 1), '1 district south'],
])('%s', (text, expected) => expect(text).toBe(expected))
