/*
 * Checks how payments from two sources, in sats and in cents, become chart lines in dollars over
 * one shared list of days.
 */
import { expect, test } from 'vitest'
import { moneyIn } from './money-in.ts'

const day = (n: number, usdCents: number, sats = 0) => ({ day: `2026-12-0${n}`, usdCents, sats })
const funnels = [
  { source: 'quenrix', days: [day(1, 0, 4_000_000), day(3, 0, 8_000_000)] },
  { source: 'zorta', days: [day(2, 1050)] },
]

test('the money that came in is shown for each source, as a running total or day by day', () => {
  // At 4,000,000 sats to the dollar, Quenrix brings 1, 0 and 2 dollars, so its running total is 1,
  // 1, 3.
  expect(moneyIn(funnels, 7, 'sum', 4_000_000)).toMatchObject({
    days: ['2026-12-01', '2026-12-02', '2026-12-03'],
    lines: [
      { name: 'Quenrix', values: [1, 1, 3], total: 3 },
      { name: 'Zorta', values: [0, 10.5, 10.5], total: 10.5 },
    ],
    noRate: false,
  })
  expect(moneyIn(funnels, 7, 'day', undefined)).toMatchObject({
    noRate: true,
    lines: [{ values: [0, 0, 0] }, { values: [0, 10.5, 0] }],
  })
  expect(moneyIn([], 7, 'sum', 1)).toBeNull()
})
