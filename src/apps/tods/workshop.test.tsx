/*
 * Checks that the price in the publishing question is worked out from the wallet's fee rate.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import Workshop from './workshop.tsx'

test('the price of publishing follows the fee rate of the wallet', async () => {
  // A very high rate, so that the price must come out large.
  fakeFacade({ wallet: { feeRate: 1_000_000 } })
  render(<Workshop onTry={() => {}} onAsk={async () => false} onOpenApp={() => true} />)
  fireEvent.click(screen.getByRole('button', { name: 'Put in the Den' }))
  // Seven or more digits and commas, so "123,456" passes and "12,345" does not.
  expect((await screen.findByText(/^about .* sats$/)).textContent).toMatch(/^about [\d,]{7,} sats$/)
})
