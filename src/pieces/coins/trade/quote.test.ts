/*
 * Checks the quotes and the conversions of typed amounts with made-up markets and no network.
 * Small builders supply a valid market, order or pot quote, and each case changes only what it is
 * about. Cases without a deal match part of the sentence shown to the user, so rewording those
 * sentences can break them.
 */
import { expect, test } from 'vitest'
import { amountIn } from '#common/texts/typed-amount.ts'
import type { SellBackQuote } from '../sell-back/quote.ts'
import type { CoinMarketPage } from './market-page.ts'
import { isDeal, planLadderBuy, quoteBuy, quoteSell } from './quote.ts'
import { coinUnit, listingSats, partText, priceHint } from './typed.ts'

const step = (price: number, kind = 'open') => ({ outpoint: String(price), amt: '10', price, kind, script: '51' })
/**
 * Unsorted on purpose. The two cheapest can't be bought, one being sold and the other lacking a
 * script, which leaves 100, 200 and 300.
 */
const steps = [step(300), step(50, 'sold'), step(100), { ...step(60), script: '' }, step(200)]

// With 299, the step at 100 is taken, but adding 200 would make 300, so buying stops. A budget of
// exactly 300 fits both.
test.each([
  [0, []],
  [Number.NaN, []],
  // The first step is taken even if it costs more than the budget.
  [1, [100]],
  [299, [100]],
  [300, [100, 200]],
  [10_000, [100, 200, 300]],
])('a budget of %s buys the steps at %s', (budget, prices) =>
  expect(planLadderBuy(steps, budget).take.map(({ price }) => price)).toEqual(prices),
)

const market = (change: Partial<CoinMarketPage>): CoinMarketPage => ({
  coin: { token: 't', symbol: 'TACO', decimals: 0, launchTxid: '' },
  route: 'ladder',
  ...change,
})

test('the field shows exactly how many coins the user holds, and a price may be far below a cent', () => {
  const coin = coinUnit(market({ coin: { token: 't', symbol: 'TACO', decimals: 4, launchTxid: '' } }))
  expect(amountIn(partText(1_234_567_891n, 100, coin), coin)).toBe(1_234_567_891n)
  // The coins are worth far less than a satoshi, which would round to 0, so the result is raised
  // to 1.
  expect(listingSats(1n, { ...coin, decimals: 8 }, '0.001', 1_000)).toBe(1)
  expect([priceHint(0.000_123_4, 1_000), priceHint(0.5, 0)]).toEqual(['0.000000123', '0.000000005'])
  // With 4 decimals this is 1,000,000 coins, each at 0.123 satoshis.
  expect(listingSats(10_000_000_000n, coin, '0.000000123', 1_000_000)).toBe(123_000)
})

const buying = { spend: 1_000, steps: null, stepsError: null, hasBought: false }
const potQuote: SellBackQuote = {
  sellBack: true,
  why: '',
  deskAddress: '1desk',
  amt: '20',
  payout: 98,
  canSell: 3,
  asked: 1,
  covered: 1,
}
/**
 * 25 lies between the pot's 20 and the 30 held, so cases can cross either limit by changing one
 * number.
 */
const selling = { coins: 25n, held: 30n, sellBack: potQuote, sellBackError: null }

test.each([
  [quoteBuy(market({ route: 'pool', pool: { bsv: '100', coins: '1' } }), buying), 'not enough to buy a single coin'],
  [quoteBuy(market({}), buying), 'Reading its ladder…'],
  [quoteBuy(market({}), { ...buying, steps: [] }), 'Every step has sold.'],
  [quoteBuy(market({}), { ...buying, steps: [], hasBought: true }), 'one you just bought'],
  [quoteBuy(market({ route: 'listing' }), buying), 'Nobody is selling $TACO'],
  [quoteSell(market({}), { ...selling, held: 24n }), 'You hold 24 $TACO.'],
  [quoteSell(market({}), { ...selling, sellBack: { ...potQuote, asked: 0 } }), 'a whole step at a time'],
  [quoteSell(market({}), { ...selling, sellBack: { ...potQuote, amt: '26' } }), 'more coins than you typed'],
  [
    quoteSell(market({}), { ...selling, sellBack: { ...potQuote, canSell: 0, amt: '0' } }),
    'Nothing of it has been bought',
  ],
  [quoteSell(market({}), { ...selling, sellBack: { ...potQuote, sellBack: false } }), 'switch to Limit'],
])('a quote without a deal says why (case %#)', (quote, words) =>
  expect(isDeal(quote) ? '' : quote.none).toContain(words),
)

test('the pot only takes whole steps, and a quote of the pool says how far the price moves', () => {
  // The deal takes the pot's 20 coins, not the 25 typed.
  expect(quoteSell(market({}), selling)).toMatchObject({ coins: 20n, sats: 98 })
  // Equal reserves make the current price 1, so putting in 100,000 brings 89,004 in either
  // direction.
  const pool = market({ route: 'pool', pool: { bsv: '1000000', coins: '1000000' } })
  expect(quoteBuy(pool, { ...buying, spend: 100_000 })).toMatchObject({ coins: 89_004n, extra: 2002 })
  expect(quoteSell(pool, { ...selling, coins: 100_000n, held: 100_000n })).toMatchObject({ sats: 89_004 })
})
