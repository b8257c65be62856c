/*
 * Checks amountOf on typed texts, with and without a rate: "58,00" means 58 dollars, which at
 * 4,000,000 sats per dollar makes 232,000,000 sats.
 */
import { expect, test } from 'vitest'
import { amountOf } from './amounts.ts'

test('reads amounts that are typed with commas as people mean them', () => {
  expect(amountOf({ text: '58,00', unit: 'usd' }, 4_000_000)).toEqual({ cents: 5800, sats: 232_000_000 })
  expect(amountOf({ text: '1,234.50', unit: 'usd' }, undefined)).toEqual({ cents: 123_450, sats: 0 })
  expect(amountOf({ text: '4,000,000', unit: 'sats' }, 4_000_000)).toEqual({ sats: 4_000_000, cents: 100 })
  expect(amountOf({ text: '1.5', unit: 'sats' }, 4_000_000)).toEqual({ sats: 0, cents: 0 })
})
