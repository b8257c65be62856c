// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { FoundingResult } from '#common/types/facade-assets.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import type { CityGame } from '../game.ts'
import { holdingOf, priceText } from './around.ts'
import { LandPanel } from './land-panel.tsx'
import { claimNote } from './use-claims.ts'

// Takes the rendered panel down, so that queries in a later test can't find its buttons.
afterEach(cleanup)

/**
 * Of its 5 plots, 2 are held by others and 3 are free, which makes it `held`. The tests below lay
 * their changes over this.
 */
const district = { dx: 1, dy: 0, height: 9, read: true, parcels: 5, founded: 2, mine: 0, free: ['9.2', '9.3', '9.4'] }
/**
 * The reader's answer can lack these, because its shape fills them in. `holdingOf` is called
 * directly further down, so there they have to be added.
 */
const about = { yours: [], seat: null, biome: null, underwater: false, vykes: false }
const result: FoundingResult = {
  founded: ['9.2', '9.3', '9.4'],
  skipped: ['9.5'],
  waiting: [],
  failed: [{ parcels: ['9.6'], why: 'refused' }],
  txids: [],
  paid: 3_000,
  fee: 5,
  cards: null,
}

test('no plot is claimed before the button has shown the price, and never for more than that', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  // Read anew at every request, so assigning to it later changes what the next quote gets. At
  // first, the quote fails.
  let price: object = { error: 'The network is being mended.' }
  const putBack = answerRequests(async (url) =>
    Response.json(url.includes('/around/') ? { districts: [district] } : url.includes('/parcel/') ? price : {}),
  )
  const facade = fakeFacade({ wallet: { foundParcels: result } })
  // Only what the panel uses. The city is somebody else's, and its land can be claimed all the
  // same.
  const game = { sim: { parcel: '8.0' }, me: '1Ann', city: null, leave: () => {} }
  render(<LandPanel game={game as unknown as CityGame} />)

  const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }))
  // The name has to match in full, so this also proves that the button shows no sum yet. Both
  // presses only ask for the price.
  await press('Claim all 3 unclaimed plots around')
  await press('Claim all 3 unclaimed plots around')
  expect(facade.argsOf('wallet.foundParcels')).toEqual([])
  price = { priceSats: 1_000 }
  // This press still finds no price and fetches it. The next one finds 3 × 1,000 sats and arms the
  // button, and only the "Pay" press claims.
  await press('Claim all 3 unclaimed plots around')
  await press('Claim all 3 unclaimed plots around · 3,000 sats')
  expect(facade.argsOf('wallet.foundParcels')).toEqual([])
  await press('Pay 3,000 sats and claim them')
  await vi.waitFor(() =>
    expect(facade.argsOf('wallet.foundParcels')).toEqual([[district.free, { cards: true, most: 3_000 }]]),
  )
  // Waits until the run has ended before the real requests are put back.
  await screen.findByText(/^3 plots are yours\./)
  putBack()
})

// No plots are waiting and `cards` is null, so neither gets a sentence.
test('a claim says what became of each plot', () =>
  expect(claimNote(result)).toBe(
    '3 plots are yours. 1 plot had been claimed by someone else first. 1 plot did not go through (refused).',
  ))

// `yours` needs both: every held plot is the player's, and none is free. The `free` case keeps the
// 3 free plots from above.
test.each([
  [{ mine: 3, founded: 5, free: [] }, 'part'],
  [{ mine: 3, founded: 3, free: [] }, 'yours'],
  [{ mine: 0, founded: 2 }, 'held'],
  [{ mine: 0, founded: 0 }, 'free'],
  [{ read: false }, 'unread'],
])('a district with %j is %s', (change, holding) =>
  expect(holdingOf({ ...district, ...about, ...change })).toBe(holding),
)

// Seven plots at 400,000 sats make 2,800,000, and at $0.10 they make $0.70. A free claim shows no
// figures even if a dollar price is known.
test.each([
  [{ free: true, sats: 0, usd: 0.1 }, 'free for your seat'],
  [{ free: false, sats: 400_000, usd: 0.1 }, '$0.70 (2,800,000 sats)'],
  [{ free: false, sats: null, usd: null }, ''],
])('seven plots at %j cost "%s"', (price, text) => expect(priceText(price, 7)).toBe(text))
