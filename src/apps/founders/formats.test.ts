/*
 * Checks the formatters as pure functions, by comparing an input with the exact text, list or
 * object it must give. The rows hold the edges, such as an amount that is not a number or a count
 * just below a million.
 */
import { expect, test } from 'vitest'
import {
  bsvText,
  centsText,
  changeAgainst,
  compactCount,
  dayLabel,
  dollarsAxis,
  groupedCount,
  joinList,
  niceTicks,
} from './formats.ts'

test.each([
  [compactCount, 1234, '1.2K'],
  [compactCount, 1000, '1K'],
  [compactCount, 15_400, '15K'],
  [compactCount, 2_500_000, '2.5M'],
  [compactCount, 999_999, '1000K'],
  [compactCount, -1500, '-1.5K'],
  [groupedCount, 1234.6, '1,235'],
  [centsText, 123_456, '$1,234.56'],
  [centsText, -5, '-$0.05'],
  [centsText, Number.NaN, ''],
  [dollarsAxis, 1500, '$1.5K'],
  [dollarsAxis, 2_000_000, '$2000K'],
  [bsvText, 150_000, '0.0015'],
  [bsvText, 100_000_000, '1'],
] as const)('%o(%d) is "%s"', (write, value, text) => expect(write(value)).toBe(text))

// For 1234 a quarter is 308.5, which rounds up to a step of 500, so the lines end at 1500. Steps
// never go below 1, so 0.3 gives [0, 1].
test.each([
  [37, [0, 10, 20, 30, 40]],
  [1234, [0, 500, 1000, 1500]],
  [3, [0, 1, 2, 3]],
  [0.3, [0, 1]],
  [0, [0, 1]],
])('a chart up to %d has lines at %j', (most, ticks) => expect(niceTicks(most)).toEqual(ticks))

test('writes days, changes in percent, and lists of names', () => {
  expect([dayLabel('2026-01-05'), dayLabel('2026-01-05', 'week'), dayLabel('2026-01-05', 'full')]).toEqual([
    'Jan 5',
    'Mon 5',
    'Mon, Jan 5',
  ])
  // A change needs more than 2 percent to have a direction, so +1% is flat.
  expect([changeAgainst(0, 0), changeAgainst(5, 0), changeAgainst(88, 100), changeAgainst(101, 100)]).toEqual([
    null,
    { text: 'new', way: 'up' },
    { text: '-12%', way: 'down' },
    { text: '+1%', way: 'flat' },
  ])
  expect([joinList(['a', 'b']), joinList(['a', 'b', 'c'])]).toEqual(['a and b', 'a, b, and c'])
})
