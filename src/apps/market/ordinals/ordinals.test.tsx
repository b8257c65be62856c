// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { type News, useWork } from '#ui/use-work.ts'
import { type FacadeAnswers, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../../test/samples.ts'
import { OrdinalListings } from './ordinal-listings.tsx'

/**
 * An outpoint here is a txid of one repeated digit and the output number: `outpoint('1')` is 64
 * ones followed by `_0`.
 */
const outpoint = (digit: string) => `${digit.repeat(64)}_0`
/**
 * Some details are left out or hold quotes and line breaks, to try the fallback names and the
 * tidying of titles. The second piece is the user's own. Outpoints count from 1 in this order.
 */
const SALES = [
  { kind: 'piece', piece: { collection: 'Tide Owls', number: 7 }, price: 900, seller: 'somebody' },
  { kind: 'piece', piece: {}, price: 12_000, seller: IDENTITY.address },
  { kind: 'meme', meme: { title: 'Rain "free"\n\nYes?' }, edition: 3, price: 5, seller: 'somebody' },
  { kind: 'meme', price: 5, seller: 'somebody' },
  { kind: 'user-number', number: 12, price: 5, seller: 'somebody' },
].map((sale, at) => ({ ...sale, outpoint: outpoint(String(at + 1)) }))

let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

/**
 * Uses the real `useWork`, so that an error thrown during a purchase becomes news and can be read
 * in the output, as on the page.
 */
function Panel() {
  const [news, tell] = useState<News | null>(null)
  const work = useWork(tell)
  return (
    <>
      <OrdinalListings me={IDENTITY.address} search="" work={work} tell={tell} />
      <output>{news?.text}</output>
    </>
  )
}

/** `next` is what is for sale when the list is read again. */
function open(buyListings: object, next = SALES) {
  // The first read takes the only list out; after that `pop` gives undefined and every later read
  // gets `next`.
  const lists = [SALES]
  const data = { insc: {}, map: { name: 'Tide Owls #7' } }
  putBack = answerRequests(async (url) => {
    if (url.endsWith('/txos/outpoints')) return Response.json([{ outpoint: outpoint('1'), data }])
    return url.includes('/market/listings')
      ? Response.json({ listings: lists.pop() ?? next })
      : new Response(null, { status: 404 })
  })
  const facade = fakeFacade({
    wallet: { identityAddress: IDENTITY, buyListings, refresh: sampleState() },
  } as FacadeAnswers)
  render(<Panel />)
  return facade
}

/**
 * Reads only the bold title of each row, without its price and seller.
 */
const titles = () => screen.getAllByRole('listitem').map((row) => row.querySelector('b')?.textContent)

// The default `next` still lists the bought piece, so its absence at the end is due to the
// component's own memory and not to a new read.
test('a piece is bought at the price that was shown, and leaves the list', async () => {
  const facade = open({ bought: 1, txids: ['f'.repeat(64)], skipped: [] })
  await screen.findByText('Tide Owls #7')
  expect(titles()).toEqual(['Tide Owls #7', 'a piece', "Rain 'free' Yes? · edition 3", 'a meme', 'User Number 12'])
  expect(screen.getByText(/yours: take it back/).textContent).toContain('12,000 sats')
  fireEvent.click(screen.getByRole('button', { name: 'Buy Tide Owls #7' }))
  expect(screen.getByText('Buy Tide Owls #7 for 900 sats?')).toBeTruthy()
  // The price is repeated as a fact of its own: 900 sats are 0.000009 BSV.
  expect(screen.getByText('0.000009 BSV')).toBeTruthy()
  // Opening the question must not spend anything; the wallet is only called after the second
  // press.
  expect(facade.argsOf('wallet.buyListings')).toEqual([])
  // A name given as a string has to match in full, so this finds the button of the question and
  // not 'Buy Tide Owls #7' in the list.
  fireEvent.click(screen.getByRole('button', { name: 'Buy' }))
  await screen.findByText('Bought Tide Owls #7. It is in your wallet (ffffffffff…).')
  expect(facade.argsOf('wallet.buyListings')).toEqual([[[{ outpoint: outpoint('1'), price: 900 }]]])
  expect(titles()).not.toContain('Tide Owls #7')
})

// The wallet does not throw here: it answers that it bought nothing and why. That answer must
// still reach the user as a failure, with the piece's name in place of its outpoint.
test('if a piece could not be bought, the user is told why, and the list shows what is for sale now', async () => {
  open({ bought: 0, txids: [], skipped: [`${outpoint('1')}: bought by someone else first`] }, SALES.slice(1))
  fireEvent.click(await screen.findByRole('button', { name: 'Buy Tide Owls #7' }))
  fireEvent.click(screen.getByRole('button', { name: 'Buy' }))
  await screen.findByText('Tide Owls #7 was not bought: bought by someone else first')
  // The new read may finish after the message appears, so the list is checked until the piece is
  // gone.
  await vi.waitFor(() => expect(titles()).not.toContain('Tide Owls #7'))
})
