// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { keepPurchase } from '#people/market/buying/purchases.ts'
import { Listing, type MarketListing } from '#people/market/listing.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { BuyBox } from './buy-box.tsx'

afterEach(cleanup)

test('if the first payment has arrived, pressing Buy again pays nothing, and says so as good news', async () => {
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  // A digital thing needs no address to ship to, so the Buy button can be pressed right away.
  const listing = Listing({ txid: 'a'.repeat(64), title: 'Song', price: 900, kind: 'digital' }) as MarketListing
  const paid = {
    total: 900,
    toSeller: 882,
    inEscrow: false,
    txid: 'b'.repeat(64),
    request: { to: '1Ann', satoshis: 900 },
  }
  // Stands for an earlier payment by the same user for the same listing, kept before the box is
  // drawn.
  keepPurchase({ id: 'c', me: IDENTITY.address, listing: listing.txid, title: 'Song', seller: null, at: 1, ...paid })
  const onBought = vi.fn()
  // Nothing here catches an error from the task, so the box itself has to turn `BoughtBefore` into
  // news.
  const work = { busy: false, run: (task: () => Promise<void>) => void task() }
  const around = { me: IDENTITY.address, offers: [], shop: null, won: null, isAuction: false, isAuctionSold: false }
  render(<BuyBox {...around} listing={listing} work={work} written={vi.fn()} onBought={onBought} />)
  // One press is enough: `dealFor` fails with `BoughtBefore`, `tellBefore` reports it through
  // `onBought`, and no question opens because there is no deal.
  fireEvent.click(screen.getByRole('button', { name: 'Buy for 900 sats' }))
  await waitFor(() =>
    expect(onBought).toHaveBeenCalledWith({ tone: 'good', text: expect.stringContaining('Nothing was paid now.') }),
  )
})
