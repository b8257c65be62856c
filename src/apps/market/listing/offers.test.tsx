// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { Listing } from '#people/market/listing.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { Offers } from './offers.tsx'

// Unmounts what a test rendered. The queries search the whole document, so a leftover page would
// be found by the next test.
afterEach(cleanup)

test('an offer is accepted only after a question that names both prices', async () => {
  // Whatever is requested in this test gets the same answer, a txid of 64 characters.
  const putBack = answerRequests(async () => Response.json({ txid: 'f'.repeat(64) }))
  const facade = fakeFacade({
    wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, pub: '', sig: '' }) },
  })
  const listing = Listing({ txid: 'a'.repeat(64), title: 'Mug', price: 1000, currency: 'USD', kind: 'good' })
  // The amounts are in cents here: 500 is shown as $5.00, and the listing's own price of 1000 as
  // $10.00.
  const offer = { txid: 'b'.repeat(64), buyer: IDENTITY.address, amount: 500, message: '', status: '' }
  const written = vi.fn()
  render(<Offers listing={listing as never} offers={[offer]} isWon written={written} />)
  fireEvent.click(screen.getByRole('button', { name: 'Take it: $5.00' }))
  expect(screen.getByRole('dialog').textContent).toMatch(/\$5\.00 for Mug.*whoever pays first gets it.*\$10\.00/)
  // Opening the question must not sign anything. Only the button inside the question may do that.
  expect(facade.argsOf('wallet.signRecord')).toEqual([])
  fireEvent.click(screen.getByRole('button', { name: 'Take $5.00' }))
  await waitFor(() => expect(written).toHaveBeenCalledTimes(1))
  expect(facade.argsOf('wallet.signRecord').flat()).toMatchObject([{ p: 'morvik-accept', offer: offer.txid }])
  // The offer passed in still has an empty status, so its button is gone only because the
  // component remembers what was just taken. The question has closed as well, or its buttons would
  // be found.
  expect(screen.queryByRole('button')).toBeNull()
  putBack()
})

test('thousands of offers from strangers do not stop the page', () => {
  fakeFacade()
  const listing = Listing({ txid: 'a'.repeat(64), title: 'Mug', price: 1000, currency: 'USD' })
  // The index, padded to 64 digits, gives each offer its own txid, which the rows use as their
  // key.
  const offers = Array.from({ length: 2_000 }, (_, n) => ({
    txid: `${n}`.padStart(64, '0'),
    buyer: IDENTITY.address,
    amount: n + 1,
    message: '',
    status: '',
  }))
  render(<Offers listing={listing as never} offers={offers} isWon={false} written={() => {}} />)
  // Each of these offers would have a button of its own. Fewer than 100 buttons for 2,000 offers
  // shows that only a part of the list is rendered.
  expect(screen.getAllByRole('button').length).toBeLessThan(100)
})
