/*
 * Renders the whole market page against prepared answers and checks state that outlives a single
 * view: the category filter after an edit moves a listing elsewhere, and the draft of the shop
 * form, which is kept for each identity address. Both tests press the page's own buttons and read
 * the result from what is on the screen.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { CARDS_CATEGORY } from '#people/market/cards.ts'
import { EMPTY_FORM } from '#people/market/selling/sell-form.ts'
import { writingAt } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import Market from './market.tsx'

// Vitest moves this call above the imports, so market.tsx gets the replaced module too. The rest
// of the module stays real.
vi.mock(import('#people/market/selling/publish.ts'), async (load) => ({
  ...(await load()),
  publishListing: async () => 'b'.repeat(64),
}))

afterEach(cleanup)

test('when a listing moves to another category, the list no longer shows only the old one', async () => {
  const txid = 'a'.repeat(64)
  const listing = {
    txid,
    title: 'Mug',
    price: 900,
    kind: 'good',
    category: CARDS_CATEGORY,
    seller_addr: IDENTITY.address,
  }
  // The path of the single listing has to be checked first, as any other request is answered with
  // the list.
  const putBack = answerRequests(async (url) =>
    url.includes(`/listing/${txid}`) ? Response.json({ listing }) : Response.json({ listings: [listing], total: 1 }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  // The stored draft of a new sale says cards, while the edited listing moves to 'other'. The page
  // therefore has to go by the category that was saved, not by the one in this draft.
  writingAt('market sale', EMPTY_FORM).change({ ...EMPTY_FORM, category: CARDS_CATEGORY })
  const { rerender } = render(<Market walletName="" />)
  const cards = () => screen.getByRole('button', { name: 'Trading cards' }).getAttribute('aria-pressed')
  fireEvent.click(screen.getByRole('button', { name: 'Trading cards' }))
  expect(cards()).toBe('true')
  // Rendering again keeps the mounted page and its pressed filter, and only the new place makes it
  // open the listing.
  rerender(<Market walletName="" at={{ place: txid }} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Edit' }, { timeout: 3_000 }))
  fireEvent.change(screen.getByLabelText(/category/i), { target: { value: 'other' } })
  fireEvent.click(screen.getByRole('button', { name: 'Save changes' }))
  // The saved category, 'other', differs from the filter, so the page clears the filter and the
  // button is released.
  await waitFor(() => expect(cards()).toBe('false'), { timeout: 3_000 })
  putBack()
})

test('what was typed for the shop of one wallet is not in the form of another', async () => {
  const putBack = answerRequests(async () => Response.json({ listings: [], total: 0 }))
  const openShopOf = async (address: string) => {
    // The earlier page is unmounted first, so nothing held in React state can carry the text over.
    // What comes back for 1Ann has to come from the stored draft.
    cleanup()
    fakeFacade({ wallet: { identityAddress: { ...IDENTITY, address } } })
    render(<Market walletName="" />)
    // Lets the answers to the first reads arrive, and the renders they cause finish, before a
    // button is pressed.
    await act(async () => {})
    fireEvent.click(screen.getByRole('button', { name: 'Open a shop' }))
    return screen.getByLabelText<HTMLInputElement>("the shop's name")
  }
  fireEvent.change(await openShopOf('1Ann'), { target: { value: 'Kiln' } })
  expect((await openShopOf('1Bob')).value).toBe('')
  expect((await openShopOf('1Ann')).value).toBe('Kiln')
  putBack()
})
