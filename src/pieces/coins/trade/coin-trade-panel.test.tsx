// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { ownListings } from '#chain/tokens/own-listings.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { type FacadeAnswers, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { deskSales } from '../sell-back/desk-sales.ts'
import { CoinTradePanel } from './coin-trade-panel.tsx'
import type { CoinMarketPage } from './market-page.ts'
import { buy, sellToPool, sellToPot } from './orders.ts'

const token = `${'ab'.repeat(32)}_0`
const outpointOf = (v: number) => `${'cd'.repeat(32)}_${v}`
/** Satoshis for one dollar. */
const RATE = 1_000_000

const page = (change: Partial<CoinMarketPage> = {}): CoinMarketPage => ({
  coin: { token, symbol: 'TACO', decimals: 2, launchTxid: 'cd'.repeat(32) },
  route: 'ladder',
  ladder: { sold: 0 },
  book: { asks: [] },
  price: 100,
  ...change,
})

let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
  ownListings.drop(() => true)
})

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>('button', { name })
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name)
const type = (name: string, text: string) => fireEvent.change(field(name), { target: { value: text } })

function show(
  m: CoinMarketPage,
  { rate = RATE, held = 115n, wallet = {} }: { rate?: number; held?: bigint; wallet?: FacadeAnswers['wallet'] } = {},
  answer: (path: string) => Response = () => new Response(null, { status: 503 }),
) {
  putBack = answerRequests(async (url) => answer(new URL(url).pathname))
  const facade = fakeFacade({ wallet: wallet ?? {} })
  const onDone = vi.fn()
  const panel = (now: number) => <CoinTradePanel m={m} rate={now} held={held} onDone={onDone} />
  const { rerender } = render(panel(rate))
  return { facade, onDone, setRate: (now: number) => rerender(panel(now)) }
}

const ladder = (...prices: number[]) => {
  const steps = prices.map((price, v) => ({ outpoint: outpointOf(v), amt: '5000', price, kind: 'open', script: '51' }))
  return () => Response.json({ steps })
}

test('if a step costs more than the user typed, they must first agree to its real price', async () => {
  const payment = { txid: 'ef'.repeat(32), rawTx: '', fee: 1, broadcast: true, reference: '' }
  const { facade, onDone } = show(page(), { wallet: { buyLaunch: payment } }, ladder(12_000_000, 20_000_000))
  expect(await screen.findByText('$12.00 (0.12 BSV)')).toBeTruthy()
  fireEvent.click(button('Buy $TACO'))
  expect(screen.getByText('This costs $12.00 (0.12 BSV).')).toBeTruthy()
  fireEvent.click(button('Back'))
  expect(facade.argsOf('wallet.buyLaunch')).toEqual([])

  fireEvent.click(button('Buy $TACO'))
  fireEvent.click(button('Buy for $12.00'))
  expect(await screen.findByText('Bought 50 $TACO for $12.00. They are in your wallet.')).toBeTruthy()
  const steps = [{ outpoint: outpointOf(0), amt: '5000', price: 12_000_000, script: '51' }]
  expect(facade.argsOf('wallet.buyLaunch')).toEqual([[{ id: token, steps }]])
  expect(onDone).toHaveBeenCalledTimes(1)
  // The reader still lists the step that was just bought, but the panel already offers the next one.
  expect(await screen.findByText('$20.00 (0.2 BSV)')).toBeTruthy()
})

test('if the answer to a purchase was lost, the user is told so before they can buy the next step', async () => {
  // A page does not offer again what it has just bought, so no other test may use these steps.
  const stepAt = (v: number) => ({
    outpoint: outpointOf(v),
    amt: '5000',
    price: 1_000 * (v + 1),
    kind: 'open',
    script: '51',
  })
  const dealOf = (v: number) => ({ coins: 5000n, sats: 1_000 * (v + 1), via: '', take: [stepAt(v)] })
  const budget = { spend: 5_000, rate: 0 }
  const facade = fakeFacade({ wallet: { buyLaunch: new Failure('outcome-unknown', 'No answer.') } })
  await expect(buy(page(), dealOf(20), budget)).rejects.toThrow('No answer.')
  facade.set({ wallet: { buyLaunch: { txid: 'ef'.repeat(32), rawTx: '', fee: 1, broadcast: true, reference: '' } } })
  await expect(buy(page(), dealOf(21), budget)).rejects.toThrow('Your last purchase got no answer')
  await buy(page(), dealOf(21), budget)
  const bought = facade.argsOf('wallet.buyLaunch').map(([order]) => pick(order, 'steps', '0', 'outpoint'))
  expect(bought).toEqual([20, 21].map(outpointOf))
})

/** What the pot pays for two coins. */
const quote = {
  sellBack: true,
  why: '',
  deskAddress: '1',
  amt: '200',
  payout: 1_960,
  canSell: 2,
  asked: 1,
  covered: 1,
}

test('if the answer to a sale to the pot was lost, the next try gets the money and sells nothing more', async () => {
  const facade = fakeFacade({ wallet: {} })
  putBack = answerRequests(async () => Response.json({ ok: true, paid: 1_960 }))
  const { launchTxid: launch, token } = page().coin
  const sale = { launch, token, transfer: 'ef'.repeat(32), payTo: '1', slices: 1, sym: 'TACO', amt: '200', dec: 2 }
  deskSales.add({ ...sale, unsure: true })
  expect(await sellToPot(page(), quote, 0, () => {})).toBe('Sold back 2 $TACO for 0.0000196 BSV. It is in your wallet.')
  expect([facade.argsOf('wallet.sendToken'), deskSales.all()]).toEqual([[], []])
})

test('coins are sold back only once, even if the user tries again while the sale is being checked', async () => {
  const sendToken = { txid: 'ef'.repeat(32), rawTx: '', fee: 1, broadcast: true, reference: '' }
  const facade = fakeFacade({
    wallet: { signer: { ...IDENTITY, via: 'quenrix' }, receiveAddress: { address: '1' } as never, sendToken },
  })
  let pay = () => {}
  const checked = new Promise<void>((resolve) => {
    pay = resolve
  })
  putBack = answerRequests(async () => {
    await checked
    return Response.json({ ok: true, paid: 1_960 })
  })
  const sell = () => sellToPot(page(), quote, 0, () => {})
  const first = sell()
  await waitFor(() => expect(facade.argsOf('wallet.sendToken')).toHaveLength(1))
  const again = sell()
  pay()
  expect(await again).toBe(await first)
  expect(facade.argsOf('wallet.sendToken')).toHaveLength(1)
})

test('coins are sold to the pool only once, even if the user presses again after the quote has changed', async () => {
  const swapped = { txid: 'ef'.repeat(32), side: 'sell' as const, coins: '200', sats: 990 }
  const facade = fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, poolSwap: swapped } })
  await Promise.all([1_000, 995].map((sats) => sellToPool(page(), { coins: 200n, sats, via: '' }, 0)))
  expect(facade.argsOf('wallet.poolSwap')).toHaveLength(1)
})

test('a listing is not bought before the user has agreed to its real price', () => {
  const ask = { via: 'listing', outpoint: outpointOf(9), script: '51', price: 1, coins: '100', sats: 7_000_000 }
  const { facade } = show(page({ route: 'listing', book: { asks: [ask] } }))
  fireEvent.click(button('Buy $TACO'))
  expect(button('Buy for $7.00')).toBeTruthy()
  expect(facade.calls).toEqual([])
})

test('a trade with the pool demands about as much as was shown', async () => {
  const pool = { bsv: '1000000000', coins: '1000000' }
  const swapped = { txid: 'ef'.repeat(32), side: 'buy' as const, coins: '9600', sats: 10_000_000 }
  const { facade } = show(page({ route: 'pool', pool } as Partial<CoinMarketPage>), { wallet: { poolSwap: swapped } })
  type('How much to spend', '10')
  fireEvent.click(button('Buy $TACO'))
  await screen.findByText(/^Bought 96 \$TACO/)
  // A second tap is not another purchase.
  await waitFor(() => expect(button('Buy $TACO').disabled).toBe(true))
  await sellToPool(page(), { coins: 100n, sats: 97_000, via: '' }, RATE)
  expect(facade.argsOf('wallet.poolSwap')).toMatchObject([
    [{ spendSats: 10_000_000, minCoins: '9578' }],
    [{ side: 'sell', coins: '100', minSats: 96_030 }],
  ])
})

test('the amount to spend is empty without a rate, and is cleared when its unit changes', () => {
  const { setRate } = show(page({ route: 'listing' }), { rate: 0 })
  expect(field('How much to spend').value).toBe('')
  type('How much to spend', '12')
  setRate(RATE)
  expect(field('How much to spend').value).toBe('')
  type('How much to spend', '12')
  setRate(0)
  expect(field('How much to spend').value).toBe('')
})

test('the amount is cleared if the coins have left although the sale failed, so that nobody sells as many again', async () => {
  const pool = { bsv: '1000000000', coins: '1000000' }
  const gone = new Failure('refused', 'They went out before.', { txid: 'ef'.repeat(32) })
  show(page({ route: 'pool', pool } as Partial<CoinMarketPage>), { wallet: { poolSwap: gone } })
  fireEvent.click(screen.getByLabelText('Sell'))
  type('How many coins', '1')
  fireEvent.click(button('Sell $TACO'))
  await screen.findByText(/They went out before/)
  expect(field('How many coins').value).toBe('')
})

test('"Max" lists all coins that the user holds, and the listing is noted so that it can be taken back', async () => {
  const { facade } = show(page(), { wallet: { listToken: { txid: 'ef'.repeat(32), lock: outpointOf(7) } } }, ladder(1))
  fireEvent.click(screen.getByLabelText('Limit'))
  fireEvent.click(button('Max'))
  expect(field('How many coins').value).toBe('1.15')
  type('Your price for one coin', '2')
  expect(screen.getByText(/^Anyone can buy 1\.15 \$TACO for \$2\.30/)).toBeTruthy()
  fireEvent.click(button('List $TACO'))
  expect(await screen.findByText(/^Listed 1\.15 \$TACO for \$2\.30/)).toBeTruthy()
  // Otherwise, the button would list as many again.
  expect(field('How many coins').value).toBe('')
  expect(facade.argsOf('wallet.listToken')).toMatchObject([[{ id: token, amt: '115', priceSats: 2_300_000 }]])
  expect(ownListings.all()).toEqual([
    { lock: outpointOf(7), id: token, sym: 'TACO', amt: '115', dec: 2, price: 2_300_000 },
  ])
})

test('if the quote of the pot cannot be read, the user is not told that the pot buys nothing', async () => {
  show(page(), {}, (path) => (path.endsWith('/sellquote') ? new Response(null, { status: 502 }) : ladder(1)()))
  fireEvent.click(screen.getByLabelText('Sell'))
  type('How many coins', '1')
  expect(await screen.findByText('What its pot pays could not be read. Asking again…')).toBeTruthy()
  type('How many coins', '2')
  await waitFor(() => expect(screen.getByText('You hold 1.15 $TACO.')).toBeTruthy())
})
