// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import type { MarketShop } from '#people/market/reading.ts'
import { useWork } from '#ui/use-work.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { ShopPage } from './shop-page.tsx'

const SHOP = { txid: 'a'.repeat(64), name: 'Kiln', about: 'Pots.', policies: 'Three days.', ships_from: 'Porto' }

/**
 * Does nothing until a test replaces it, so the cleanup can call it even if a test fails before it
 * has faked the requests.
 */
let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

/**
 * Plays the parent that owns the draft. Rendering it again with another shop keeps this state, and
 * so what was typed.
 */
function Panel({ shop }: { shop: MarketShop | null }) {
  const [draft, onDraft] = useState({})
  return (
    <ShopPage shop={shop} draft={draft} onDraft={onDraft} work={useWork(vi.fn())} onClose={vi.fn()} onSaved={vi.fn()} />
  )
}

test('if a shop is read only after its form was opened, saving keeps the fields that the user did not change', async () => {
  putBack = answerRequests(async () => Response.json({ txid: 'f'.repeat(64) }))
  const facade = fakeFacade({
    wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, pub: '', sig: '' }) },
  })
  const { rerender } = render(<Panel shop={null} />)
  fireEvent.change(screen.getByLabelText(/^ships from/), { target: { value: 'Cork' } })
  rerender(<Panel shop={SHOP} />)
  // The button has this name only once a shop is there, and it is enabled only because the shop's
  // name reached the form.
  fireEvent.click(screen.getByRole('button', { name: 'Save my shop' }))
  const { txid: _, ...texts } = SHOP
  // Saving is asynchronous, hence the wait. The list must match in length, so exactly one record
  // was signed. 'Cork' comes after the spread and so replaces 'Porto'.
  await waitFor(() =>
    expect(facade.argsOf('wallet.signRecord').flat()).toMatchObject([
      { ...texts, p: 'morvik-shop', ships_from: 'Cork' },
    ]),
  )
})
