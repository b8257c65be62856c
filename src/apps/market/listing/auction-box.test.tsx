// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { Listing, type MarketListing } from '#people/market/listing.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../../test/samples.ts'
import { AuctionBox } from './auction-box.tsx'

afterEach(cleanup)

/**
 * The auction still has an hour to run, so the box shows the bid field and not the text for an
 * ended one.
 */
const auction = { reserve: 1_000, end: unixNow() + 3600, min_inc: 1 }
const camera = Listing({ txid: 'a'.repeat(64), title: 'Camera', currency: 'BSV', kind: 'good', auction })

test("a bidder who can't afford their bid is warned, but may still bid", async () => {
  const putBack = answerRequests(async (url) =>
    Response.json(
      url.includes('/market/listing/')
        ? { listing: { ...(camera as MarketListing).fields } }
        : url.includes('/price')
          ? { usd: 25, at: unixNow() }
          : { txid: 'f'.repeat(64) },
    ),
  )
  // The wallet's 2,000 sats lie between the two bids below: 1,500 is covered and 3,000 is not.
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      state: { ...sampleState(), spendableSatoshis: 2_000, lastRefresh: 1 },
      signRecord: (record) => ({ ...record, pub: '', sig: '' }),
    },
  })
  const written = vi.fn()
  // Runs each task at once and never reports being busy, so the Bid button stays usable for the
  // second bid.
  const work = { busy: false, run: (task: () => Promise<void>) => void task() }
  render(
    <AuctionBox
      listing={camera as MarketListing}
      auction={auction}
      state={null}
      isSold={false}
      work={work}
      written={written}
    />,
  )
  const bid = (amount: string) => {
    fireEvent.change(screen.getByLabelText('Your bid'), { target: { value: amount } })
    fireEvent.click(screen.getByRole('button', { name: 'Bid' }))
  }
  // The price has to be known first. Without it `asksBeforeBid` asks about any amount in BSV, and
  // the bid of 1,500 would open the question, too. At 25 dollars, 3,000 sats are worth far less
  // than 5 dollars, so only the shortfall can cause the question below.
  await waitFor(() => expect(localStorage.getItem('quenrix.price')).toBeTruthy())
  bid('1500')
  await waitFor(() => expect(written).toHaveBeenCalledTimes(1))
  bid('3000')
  expect((await screen.findByRole('dialog')).textContent).toMatch(/3,000.sats on Camera.*holds less: 0\.00002 BSV/)
  // Only the first bid has been signed so far: the second waits for the answer.
  expect(facade.argsOf('wallet.signRecord')).toHaveLength(1)
  fireEvent.click(screen.getByRole('button', { name: 'Bid 3,000 sats' }))
  await waitFor(() => expect(written).toHaveBeenCalledTimes(2))
  putBack()
})
