// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { BSV, SATS, USD } from '#common/texts/typed-amount.ts'
import { PriceField } from './price-field.tsx'

test('a price field repeats the price with its unit and in dollars, so that nobody mistakes satoshis for BSV', async () => {
  answerRequests(async () => Response.json({ usd: 25, at: Math.floor(Date.now() / 1000) }))
  for (const unit of [SATS, BSV, USD]) render(<PriceField label="Price" unit={unit} value="2000" onChange={() => {}} />)
  // Waits for the price, without which the line is just the amount: 2,000 / 100,000,000 × 25 is
  // $0.0005, hence "under $0.01".
  await screen.findByText('2,000 sats · under $0.01')
  expect(screen.getByText('2,000 BSV · $50,000.00')).toBeTruthy()
  // A dollar amount has no second part, because `PriceField` adds the worth only for units without
  // a sign.
  expect(screen.getByText('$2,000.00')).toBeTruthy()
})
