// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ownListings } from '#chain/tokens/own-listings.ts'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { type FacadeAnswers, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleTokens } from '../../../../test/samples.ts'
import { TokenToolsPanel } from './token-tools-panel.tsx'

/**
 * Undoes the request stub of the current test. It starts as a no-op so that it can be called at
 * any time.
 */
let putBack = () => {}
beforeEach(() => {
  // Only the price has an answer, at 25 USD for one BSV; other requests get a 404.
  putBack = answerRequests(async (url) =>
    url.endsWith('/api/price')
      ? Response.json({ usd: 25, at: Date.now() / 1000 })
      : new Response(null, { status: 404 }),
  )
})
afterEach(() => {
  cleanup()
  putBack()
  // This store lives outside React, so `cleanup` does not empty it and listings would leak into
  // the next test.
  ownListings.drop(() => true)
})

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name })
const type = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })

/**
 * The panel keeps only BSV-21 holdings, so the first sample has to be one. The tests below rely on
 * its 2 decimal places.
 */
const [LEAF] = sampleTokens() as [TokenHolding]

/**
 * Renders the panel over a fake wallet and returns the fake, so that a test can read the calls it
 * received.
 */
function show(wallet: NonNullable<FacadeAnswers['wallet']>, tokens: TokenHolding[] = sampleTokens()) {
  const facade = fakeFacade({ wallet })
  render(<TokenToolsPanel tokens={tokens} />)
  return facade
}

test('a token counts as launched though its indexing could not be paid', async () => {
  const facade = show(
    { launchToken: { id: 'gold_0', txid: 'gold' }, fundToken: new Failure('busy', 'Not seen yet.') },
    [],
  )
  // With no tokens held, only the forms marked `forAll` are offered.
  expect(screen.queryByRole('button', { name: 'Send tokens' })).toBeNull()
  fireEvent.click(button('Launch a token'))
  type('Symbol', ' GOLD ')
  type('Supply', '1,5')
  // An Arabic phone types a 2 like this.
  type('Decimal places', '٢')
  // The comma was read as a decimal sign. The Arabic digit has to reach `onlyDigits` as a plain 2,
  // since that strips everything but 0 to 9; an emptied field would mean 0 decimal places.
  expect(screen.getByText('1.5 GOLD')).toBeTruthy()
  fireEvent.click(button('Launch 1.5 GOLD'))
  expect(await screen.findByText(/^Launched GOLD \(id gold_0\), but .*: Not seen yet\./)).toBeTruthy()
  // The symbol is trimmed, and 1.5 with 2 decimal places is 150 smallest units.
  expect(facade.argsOf('wallet.launchToken')).toEqual([[{ sym: 'GOLD', amt: '150', dec: 2 }]])
  expect(facade.argsOf('wallet.fundToken')).toEqual([[{ id: 'gold_0', sats: 100_000 }]])
  // The form has closed, because `launch` returned its message instead of throwing.
  expect(screen.queryByLabelText('Symbol')).toBeNull()
})

test('tokens that were put up for sale are remembered, and can be taken back', async () => {
  const payment = { txid: 'ab', rawTx: '', fee: 1, broadcast: true, reference: '' }
  // An empty `salesOver` keeps the listing open, so its row offers Take back.
  const facade = show({ listToken: { txid: 'ab', lock: 'ab_0' }, unlistToken: payment, salesOver: [] })
  fireEvent.click(button('Sell tokens'))
  fireEvent.change(screen.getByLabelText('Token'), { target: { value: LEAF.id } })
  type('Amount', '12.5')
  // No price yet, so this press fails. The form must stay open with the amount still in it.
  fireEvent.click(button('List for sale'))
  expect(await screen.findByText('Set a price in satoshis for the whole amount.')).toBeTruthy()
  type('Price for all of it (sats)', '50000')
  // 50,000 sats are 0.0005 BSV, which at 25 USD is 0.0125, shown as $0.01.
  expect(await screen.findByText('50,000 sats · $0.01')).toBeTruthy()
  fireEvent.click(button('List 12.5 LEAF for sale'))
  expect(await screen.findByText('Listed 12.5 LEAF for 50,000 sats. 1Sat Market shows it too.')).toBeTruthy()
  fireEvent.click(button('Take back'))
  expect(await screen.findByText('12.5 LEAF are back in this wallet.')).toBeTruthy()
  expect(facade.argsOf('wallet.unlistToken')).toEqual([[{ lock: 'ab_0', id: LEAF.id, amt: '1250' }]])
  // That was the only listing, so the whole section goes.
  expect(screen.queryByText('Your token listings')).toBeNull()
})

test('tokens cannot be sent if there are too few, or if the address has a wrong letter', () => {
  show({})
  fireEvent.click(button('Send tokens'))
  fireEvent.change(screen.getByLabelText('Token'), { target: { value: LEAF.id } })
  type('To', IDENTITY.address)
  type('Amount', '1000000000')
  expect(screen.getByText('That is more than you hold.')).toBeTruthy()
  // The label still names the amount, since it needs only a valid number; the holding of 12,345
  // LEAF is what disables the button.
  expect(button(/^Send 1,000,000,000 LEAF/).disabled).toBe(true)
  type('Amount', '1')
  expect(button('Send 1 LEAF').disabled).toBe(false)
  // Dropping the last letter breaks the address, while the amount of 1 remains fine. The button is
  // therefore disabled for the address alone.
  type('To', IDENTITY.address.slice(0, -1))
  expect(screen.getByText(/a letter is wrong or missing/)).toBeTruthy()
  expect(button('Send 1 LEAF').disabled).toBe(true)
})

test('a second tap on "Buy" does not buy the next listing, which has moved to its place', async () => {
  const id = `${'ab'.repeat(32)}_0`
  // Two listings of 1 LEAF each (100 units, 2 decimal places), told apart by outpoint and price.
  const tokenListings = [100, 200].map((price) => ({
    outpoint: `${price}`,
    amt: '100',
    script: '',
    price,
    pricePer: price,
    dec: 2,
    sym: 'LEAF',
  }))
  const facade = show({ tokenListings, buyToken: { txid: 'ab' } } as never)
  fireEvent.click(button('Buy tokens'))
  type('Token id', id)
  fireEvent.click(button('Show listings'))
  // This purchase starts without a question, so the test does not press "Buy now".
  fireEvent.click((await screen.findAllByRole('button', { name: 'Buy' }))[0] as HTMLElement)
  await screen.findByText(/^Bought 1 LEAF for 100 sats/)
  // `getByRole` throws on several matches, so this also proves that the bought row is gone. The
  // click lands on the 200 sat listing while its button is still disabled.
  fireEvent.click(button('Buy'))
  expect(facade.argsOf('wallet.buyToken')).toHaveLength(1)
  // The pause is temporary: the remaining listing can be bought again within 3 seconds.
  await waitFor(() => expect(button('Buy').disabled).toBe(false), { timeout: 3_000 })
})

test('a price that was typed for one token is never asked for another', () => {
  // The second token differs only in id and symbol, so nothing but the new choice can have cleared
  // the fields.
  show({}, [LEAF, { ...LEAF, id: 'other_0', symbol: 'OTHER' }])
  fireEvent.click(button('Sell tokens'))
  const choose = (id: string) => fireEvent.change(screen.getByLabelText('Token'), { target: { value: id } })
  choose(LEAF.id)
  type('Amount', '12.5')
  type('Price for all of it (sats)', '50000')
  choose('other_0')
  expect(screen.getByLabelText<HTMLInputElement>('Price for all of it (sats)').value).toBe('')
  expect(screen.getByLabelText<HTMLInputElement>('Amount').value).toBe('')
})

test('a token at two addresses is one choice with its whole amount, and only Launchpad coins can be sold back', async () => {
  // The same id at two addresses, which the panel merges into one row: 12,345 + 12,345 = 24,690.
  show({}, [LEAF, { ...LEAF, address: 'another' }])
  fireEvent.click(button('Sell back for BSV'))
  const choice = screen.getByRole<HTMLOptionElement>('option', { name: 'LEAF · 24,690' })
  fireEvent.change(screen.getByLabelText('Coin'), { target: { value: choice.value } })
  // The refusal comes from the quote: without `sellBack`, its reason is shown and the button stays
  // disabled.
  expect(await screen.findByText('That token is not a Launchpad coin.')).toBeTruthy()
  expect(button('Sell back').disabled).toBe(true)
})
