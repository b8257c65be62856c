// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ownListings } from '#chain/tokens/own-listings.ts'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { TokenListing } from '#common/types/facade-assets.ts'
import { type FacadeAnswers, fakeFacade } from '../../../../test/fake-facade.ts'
import { planListingBuy } from './listing-buy.ts'
import { TokenSwapPanel } from './token-swap-panel.tsx'

/**
 * Repeats two hex digits to 64 and adds an output index, which is the shape of a token id or an
 * outpoint. `idOf('ab')` gives "abab…ab_0".
 */
const idOf = (letters: string) => `${letters.repeat(32)}_0`
const GOLD = idOf('ab')

/**
 * Holds what `answerRequests` returned for the current test, so that `afterEach` can undo it. It
 * does nothing until the first `beforeEach` has run.
 */
let putBack = () => {}
beforeEach(() => {
  putBack = answerRequests(async () => new Response(null, { status: 404 }))
})
afterEach(() => {
  cleanup()
  putBack()
  // The listings are kept in a module, so one left by a test would still be there in the next and
  // break its count of them.
  ownListings.drop(() => true)
})

/**
 * The letters serve as both id and script, so listings with different letters are different
 * offers. `dec` is 0 here, while the tokens from `held` have one decimal place.
 */
const listing = (letters: string, amt: string, price: number): TokenListing => ({
  outpoint: idOf(letters),
  amt,
  price,
  script: letters,
  dec: 0,
  sym: 'GOLD',
  pricePer: price / Number(amt),
  owner: '',
})
/**
 * With one decimal place, 1000 units are 100 tokens. There is no `quenrix` flag, so no market page
 * is read and the panel shows its own forms for buying and selling.
 */
const held = (id: string, sym: string): HeldToken => ({
  id,
  protocol: 'bsv-21',
  sym,
  dec: 1,
  confirmed: '1000',
  pending: '0',
})
const payment = (txid: string) => ({ txid, rawTx: '', fee: 1, broadcast: true, reference: '' })

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name })
const type = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })

/**
 * The wallet can spend 10 BSV, more than any test here pays, so the button is never disabled for
 * lack of money. A `rate` of 0 means that the dollar price is unknown.
 */
function show(wallet: FacadeAnswers['wallet'], tokens = [held(GOLD, 'GOLD')], startId = GOLD, rate = 0) {
  const facade = fakeFacade({ wallet: wallet ?? {} })
  const onDone = vi.fn()
  render(<TokenSwapPanel tokens={tokens} startId={startId} onDone={onDone} bsvSats={1_000_000_000} rate={rate} />)
  return { facade, onDone }
}

test('a budget takes the cheapest tokens that fit into it', () => {
  // For each unit these cost 5, 1, 0.9 and 0 satoshis. A budget of 60 can't pay the 90 of the
  // third, so it takes the next cheapest, 10 and 50. A budget of 100 takes 90 and 10, and has
  // nothing left for the 50. The listing with a price of 0 is not taken by any budget.
  const offers = [listing('01', '10', 50), listing('02', '10', 10), listing('03', '100', 90), listing('04', '1', 0)]
  const taken = (budget: number) => planListingBuy(offers, budget).take.map(({ price }) => price)
  expect([taken(9), taken(60), taken(100), taken(150)]).toEqual([[], [10, 50], [90, 10], [90, 10, 50]])
})

test('the user can pay exactly the price of the cheapest listing', async () => {
  const { facade, onDone } = show({ tokenListings: [listing('01', '10', 230_000_000)], buyToken: payment('cd') })
  await screen.findByText('The cheapest: 10 $GOLD for 2.3 BSV.')
  // 1 BSV is less than the 2.3 BSV of the only listing, and listings are sold whole, so nothing
  // can be bought until "Pay that" raises the amount to the full price.
  type('BSV to pay', '1')
  fireEvent.click(button('Pay that'))
  // The token the user holds has one decimal place, so 10 units are 1 $GOLD.
  fireEvent.click(button('Swap 2.3 BSV for 1 $GOLD'))
  // The first button only asks the question; the purchase starts with this one.
  fireEvent.click(button('Swap now'))
  expect(await screen.findByText(/^Swapped 2\.3 BSV for 1 \$GOLD\. Transaction cd…/)).toBeTruthy()
  expect(facade.argsOf('wallet.buyToken')).toHaveLength(1)
  expect(onDone).toHaveBeenCalledTimes(1)
})

test('before somebody buys a token that is only called like a well-known coin, they are told so', async () => {
  // The empty `startId` makes the panel choose the first token that the user holds. Its symbol
  // comes from the held token, which is also called USDC here.
  show({ tokenListings: [{ ...listing('01', '10', 230_000_000), sym: 'USDC' }] }, [held(GOLD, 'USDC')], '')
  await screen.findByText('The cheapest: 10 $USDC for 2.3 BSV.')
  expect(screen.getByText(/^Somebody made this coin and called it \$USDC\./)).toBeTruthy()
})

test('if a listing is gone, the buyer is told what was bought before it and why it stopped', async () => {
  const buyToken = vi.fn().mockResolvedValueOnce(payment('cd'))
  // The first listing is paid and the second is refused, so the purchase stops halfway. A budget
  // of 3 BSV covers both, at 1 and 2 BSV.
  buyToken.mockRejectedValueOnce(new Failure('refused', 'That coin was spent.'))
  const { onDone } = show({
    tokenListings: [listing('01', '10', 100_000_000), listing('02', '10', 200_000_000)],
    buyToken,
  })
  await screen.findByText(/^The cheapest/)
  type('BSV to pay', '3')
  fireEvent.click(button(/^Swap 3 BSV/))
  fireEvent.click(button('Swap now'))
  expect(await screen.findByText('Bought 1 of the 2 listings; then: That coin was spent.')).toBeTruthy()
  expect(screen.getByText(/^Someone bought one of those listings first/)).toBeTruthy()
  // Something was bought, so the parent has to hear of it although the purchase as a whole failed.
  expect(onDone).toHaveBeenCalledTimes(1)
})

test('a purchase that may still go through is not called too late', async () => {
  // The message sounds like a coin that is already spent, but the kind of the failure says that
  // the outcome is unknown. The text must then reach the user as it is.
  const buyToken = vi.fn().mockRejectedValue(new Failure('outcome-unknown', 'Missing inputs. It may have gone out.'))
  show({ tokenListings: [listing('01', '10', 100_000_000)], buyToken })
  await screen.findByText(/^The cheapest/)
  type('BSV to pay', '1')
  fireEvent.click(button(/^Swap 1 BSV/))
  fireEvent.click(button('Swap now'))
  expect(await screen.findByText('Missing inputs. It may have gone out.')).toBeTruthy()
})

test('after a purchase without an answer, nothing else is bought before the user was told', async () => {
  const buyToken = vi.fn().mockRejectedValue(new Failure('outcome-unknown', 'Your payment may have gone out.'))
  // The offers are read again after a failed purchase. The second answer has another listing with
  // twice the amount, so the second attempt is for a different offer and not just a repeated
  // click.
  const tokenListings = vi.fn().mockResolvedValueOnce([listing('01', '10', 100_000_000)])
  tokenListings.mockResolvedValue([listing('02', '20', 100_000_000)])
  show({ tokenListings, buyToken })
  await screen.findByText(/^The cheapest/)
  type('BSV to pay', '1')
  // 10 units are 1 $GOLD and 20 units are 2 $GOLD. The typed 1 BSV is still in the field in the
  // second round, because only a successful purchase clears it.
  for (const amount of [1, 2]) {
    fireEvent.click(await screen.findByRole('button', { name: `Swap 1 BSV for ${amount} $GOLD` }))
    fireEvent.click(button('Swap now'))
  }
  expect(await screen.findByText(/^Your last purchase got no answer/)).toBeTruthy()
  // The second round ended with the message and without another payment.
  expect(buyToken).toHaveBeenCalledTimes(1)
})

test('an amount with a comma is shown as it is read, before anything is listed', async () => {
  const { facade } = show({ tokenListings: [], listToken: { txid: 'cd', lock: idOf('ef') } })
  fireEvent.click(button('Swap the other way'))
  type('How many to sell', '1,5')
  type('BSV to ask for them', '0.29')
  expect(screen.getByText('This is 1.5 $GOLD.')).toBeTruthy()
  fireEvent.click(button('List 1.5 $GOLD for 0.29 BSV'))
  expect(await screen.findByText(/^Listed 1\.5 GOLD for 0\.29 BSV/)).toBeTruthy()
  // 1.5 tokens with one decimal place are 15 units, and 0.29 BSV are 29,000,000 satoshis.
  expect(facade.argsOf('wallet.listToken')).toMatchObject([[{ id: GOLD, amt: '15', priceSats: 29_000_000 }]])
  expect(ownListings.all()).toHaveLength(1)
})

test('a user who asks far less than the market is warned, and sees what that is worth', async () => {
  // The two `undefined` keep the default token. At 5,000,000 satoshis for a dollar, the 0.2 BSV
  // asked below are 20,000,000 / 5,000,000 = $4.00.
  show({ tokenListings: [listing('01', '10', 200_000_000)] }, undefined, undefined, 5_000_000)
  await screen.findByText('The cheapest: 10 $GOLD for 2 BSV.')
  fireEvent.click(button('Swap the other way'))
  type('How many to sell', '10')
  type('BSV to ask for them', '0.2')
  expect(screen.getByText(/^About \$4\.00\./)).toBeTruthy()
  expect(screen.getByText(/less than half of that/)).toBeTruthy()
  type('BSV to ask for them', '20')
  expect(screen.queryByText(/less than half of that/)).toBeNull()
})

test('MNEE is never offered, even if the panel is opened for it', () => {
  // `useSwapToken` drops MNEE both as the start and from the list, so the choice falls on the
  // first token that is left.
  show({ tokenListings: [] }, [held(MNEE_TOKEN_ID, 'MNEE'), held(GOLD, 'GOLD')], MNEE_TOKEN_ID)
  expect(screen.queryByRole('button', { name: '$MNEE' })).toBeNull()
  expect(button('$GOLD').getAttribute('aria-pressed')).toBe('true')
})
