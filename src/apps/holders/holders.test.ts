/*
 * Checks that a holder or dispute with missing fields still gets a usable label, amount, share and
 * title.
 */
import { expect, test } from 'vitest'
import { amountOf, disputeTitle, labelOf, shareOf } from './holders.ts'

test('names holders and disputes by what is known about them', () => {
  const addr = '1abcdefghijklm'
  expect([{ addr, number: 0 }, { addr, number: 7, name: 'Sam' }, { addr }].map(labelOf)).toEqual([
    '#0',
    '#7 Sam',
    '1abcdefghi…',
  ])
  expect([{ addr, count: 3 }, { addr }].map(amountOf)).toEqual([3, 0])
  expect(shareOf({ addr, share: 0.1234 })).toBe('12.3%')
  expect(disputeTitle({ order: '0123456789abc' })).toBe('Order 0123456789')
})
