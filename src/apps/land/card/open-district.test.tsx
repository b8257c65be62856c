// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { District } from '#games/land/district.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { sampleState } from '../../../../test/samples.ts'
import { LandData } from '../data/land-data.ts'
import { Founding } from '../deeds/founding.ts'
import { OwnDeeds } from '../deeds/own-deeds.ts'
import { LandMap } from '../map/land-map.ts'
import { Market } from '../market/market.ts'
import { LandContext } from '../use-land.ts'
import { OpenDistrict } from './open-district.tsx'

// Unmounts each test's card. Otherwise the next test's queries by role or text could match buttons
// left over from the one before.
afterEach(cleanup)

/**
 * A bare district that is cast past the type check. `landmarks` has to be an array because the
 * card maps over it. `parcels` only feeds the count in the note, so it need not match the number
 * of plots that the fake reader lists.
 */
const districtAt = (height: number): District => ({ height, parcels: 2, landmarks: [], lite: false }) as never

/**
 * Builds the objects that the card gets through its context. They have to share one LandData and
 * one OwnDeeds, so that a purchase made through `founding` shows up in the card. The address is
 * set before anything is rendered, because the plots are read with it.
 */
function landOf(address: string) {
  const data = new LandData()
  const own = new OwnDeeds(data)
  own.setAddress(address)
  return { data, own, founding: new Founding(data, own), map: new LandMap(data), market: new Market(data, own) }
}

// The answer for district 4 is held back until the card has moved on to district 5. After that,
// the price, the purchase and the next offer must all come from district 5.
test('a slow answer for one district does not put its plots on the card of the next one', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  const state = { ...sampleState(), spendableSatoshis: 100_000 }
  const facade = fakeFacade({ wallet: { state, foundParcel: { record: '', parcel: '', paid: 0 } } })
  const rows = (...parcels: string[]) =>
    Response.json({ parcels: parcels.map((parcel) => ({ parcel, founder: null })) })
  // Does nothing until the request for district 4 arrives and replaces it with the function that
  // releases that answer.
  let answerFirst = () => {}
  const putBack = answerRequests(async (url) => {
    if (url.includes('/parcels/4?')) {
      await new Promise<void>((done) => (answerFirst = done))
      return rows('4.0', '4.1')
    }
    // The reader may return plots of another district by mistake.
    if (url.includes('/parcels/5?')) return rows('4.0', '5.0', '5.1')
    // Any other request gets this answer, including the one for the price. The card then shows
    // just "700 sats", with no dollars after it.
    return Response.json({ priceSats: 700 })
  })
  const land = landOf('1Ann')
  const card = (height: number) => (
    <LandContext value={land}>
      <OpenDistrict district={districtAt(height)} />
    </LandContext>
  )

  const { rerender } = render(card(4))
  // Renders the same card with a new height instead of mounting a second one, while the read for
  // district 4 is still waiting.
  rerender(card(5))
  const buy = await screen.findByRole('button', { name: 'Buy the Seat' })
  answerFirst()
  await vi.waitFor(() => expect(screen.getByText('700 sats')).toBeTruthy())
  buy.click()
  // The button's name alone would not prove much, since a stray 4.0 at the head of the rows would
  // be called the Seat, too. The id 5.0 shows that the stray plot was dropped and that the late
  // answer was ignored.
  await vi.waitFor(() => expect(facade.argsOf('wallet.foundParcel')).toEqual([['5.0', 700]]))
  // While the message is shown, there is no button to buy. Afterwards the plot is not offered again, although the
  // reader still lists it as free.
  const ok = await screen.findByRole('button', { name: 'OK' })
  expect(screen.queryByRole('button', { name: /^Buy/ })).toBeNull()
  ok.click()
  // With 5.0 paid for, 5.1 is the first free plot. The first row is still 5.0, so the label
  // changes from "Buy the Seat" to "Buy a plot".
  await screen.findByRole('button', { name: 'Buy a plot' })
  land.founding.close()
  putBack()
})

test('after a purchase was refused because the price has risen, the new price is shown', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  const state = { ...sampleState(), spendableSatoshis: 100_000 }
  fakeFacade({ wallet: { state, foundParcel: new Failure('refused', 'It costs more now, so nothing was paid.') } })
  // The fake reader looks at this variable at each request, so a change shows up only once the
  // card reads the price again.
  let priceSats = 700
  const putBack = answerRequests(async (url) => {
    if (url.includes('/parcels/')) return Response.json({ parcels: [{ parcel: '6.0', founder: null }] })
    return Response.json(url.includes('/founded/') ? { deeds: [] } : { priceSats })
  })
  const land = landOf('1Ann')
  render(
    <LandContext value={land}>
      <OpenDistrict district={districtAt(6)} />
    </LandContext>,
  )
  await screen.findByText('700 sats')
  // The price rises while the card still shows 700, as it would if someone pressed the button with
  // an outdated price.
  priceSats = 800
  screen.getByRole('button', { name: 'Buy the Seat' }).click()
  await screen.findByText('It costs more now, so nothing was paid.')
  screen.getByRole('button', { name: 'OK' }).click()
  // Nothing in the test renders the card anew, so 800 can only appear if the refusal made the card
  // read again.
  await screen.findByText('800 sats')
  land.founding.close()
  putBack()
})

test('in a large district, plots after the first 200 are offered, too', async () => {
  setHosts({ reader: 'https://reader.invalid' })
  fakeFacade({ wallet: { state: { ...sampleState(), spendableSatoshis: 100_000 } } })
  const putBack = answerRequests(async (url) => {
    // A full page of 200 founded plots leaves nothing free among the rows, so the free plot has to
    // come from the reader's separate list.
    const parcels = Array.from({ length: 200 }, (_, index) => ({ parcel: `7.${index}`, founder: '1Bob' }))
    if (url.includes('/parcels/7?')) return Response.json({ parcels })
    // The reader's list of free plots can continue in the next district.
    if (url.includes('/free?from=7&')) return Response.json({ parcels: ['7.230', '8.0'] })
    return Response.json({ priceSats: 700 })
  })
  const land = landOf('1Ann')
  render(
    <LandContext value={land}>
      <OpenDistrict district={districtAt(7)} />
    </LandContext>,
  )
  await screen.findByRole('button', { name: 'Buy a plot' })
  expect(screen.getByText('700 sats')).toBeTruthy()
  // Only 7.230 is left once 8.0 is dropped as a plot of another district. Buying all needs at
  // least two plots; had 8.0 been kept, this button would be there.
  expect(screen.queryByRole('button', { name: /^Buy all/ })).toBeNull()
  land.founding.close()
  putBack()
})
