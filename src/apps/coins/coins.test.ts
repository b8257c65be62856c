/*
 * Checks the calculations behind the coin market with fixed inputs: which coins are listed and in
 * what order, where a chart draws its candles, and what a launch sells and costs. Nothing is
 * rendered, and neither the reader nor a wallet is asked. The small builders `coin`, `candle` and
 * `step` fill in the fields that a case does not care about. Expected sums are written out as
 * numbers, so changing a constant such as the ladder's goal makes a test here fail.
 */
import { expect, test } from 'vitest'
import { formatPriceSats } from '#common/texts/money.ts'
import { chartLayout, nearestCandle, sparkPoints, widthOf } from './chart/layout.ts'
import { ladderAmount, ladderForGoal, ladderGoal, launchCost, launchMoneyText } from './launch/plan.ts'
import { busiestCoin, FIRST_SHOWN, type Shown, shownCoins, sortedBy, stageOf, tapeRun } from './list/coin-list.ts'
import { planToHold } from './pools/give-pool.tsx'
import type { MarketCoinRow } from './reading/records.ts'

/**
 * The token is the symbol repeated to 64 characters, then "_0": "CD" gives "cdcd…cd_0". That lets
 * the cases below search by the start of a token.
 */
const coin = (symbol: string, more: Partial<MarketCoinRow> = {}): MarketCoinRow => ({
  token: `${symbol.toLowerCase().repeat(64).slice(0, 64)}_0`,
  symbol,
  name: `${symbol} coin`,
  volume24h: 0,
  liquidity: 0,
  spark: [],
  status: 'launching',
  pool: false,
  version: 2,
  curve: { sold: 0, steps: 0 },
  ...more,
})

/**
 * CD and EF tie at a volume of 9, and CD has no market cap; several cases depend on both. The
 * tests can share this array because the list functions sort copies.
 */
const COINS = [
  coin('AB', { volume24h: 5, marketCap: 10 }),
  coin('CD', { volume24h: 9, status: 'graduated', version: 1 }),
  coin('EF', { volume24h: 9, marketCap: 30, status: 'graduated', pool: true, lastTradeAt: 7 }),
]

/**
 * With the volumes of CD and EF equal, the stable sort keeps them as they stand in `COINS`. A
 * missing market cap ranks below any number, so CD is last when falling and first when rising.
 */
const lists: readonly (readonly [Partial<Shown>, string])[] = [
  [{}, 'CD EF AB'],
  [{ sort: 'marketCap' }, 'EF AB CD'],
  [{ sort: 'marketCap', rising: true }, 'CD AB EF'],
  [{ filter: 'launching' }, 'AB'],
  [{ filter: 'graduated' }, 'CD EF'],
  [{ filter: 'pools' }, 'EF'],
  [{ filter: 'yours' }, 'CD'],
  [{ search: ' $eF ' }, 'EF'],
  [{ search: 'cdcdcd' }, 'CD'],
  [{ search: 'ab COIN' }, 'AB'],
]
test.each(lists)('filters and sorts the list of coins by %o', (shown, symbols) => {
  // The callback stands for the user's own coins: here, CD alone.
  const rows = shownCoins(COINS, { ...FIRST_SHOWN, ...shown }, (token) => token.startsWith('cd'))
  expect(rows.map(({ symbol }) => symbol).join(' ')).toBe(symbols)
})

test('pressing a column sorts by it, and pressing it again reverses the order', () => {
  expect(sortedBy(FIRST_SHOWN, 'volume24h')).toMatchObject({ sort: 'volume24h', rising: true })
  // Another column starts with its highest values, even if the previous one was rising.
  expect(sortedBy({ ...FIRST_SHOWN, rising: true }, 'holders')).toMatchObject({ sort: 'holders', rising: false })
})

test('the list shows the busiest coin, and how far each coin has got', () => {
  // Here the tie at 9 goes to the later trade, so EF wins although the list puts CD first.
  expect(busiestCoin(COINS)?.symbol).toBe('EF')
  // AB has a ladder of 0 steps; the divisor is at least 1, so it reads 0%.
  expect(COINS.map((row) => stageOf(row).text)).toEqual(['0%', 'needs a pool', 'pool'])
  // 3 coins are repeated ceil(10 / 3) = 4 times, which makes 12; 3,000 are cut to 50.
  expect([3, 12, 3_000].map((coins) => tapeRun(Array(coins).fill(0)).length)).toEqual([12, 12, 50])
})

const candle = (t: number, price: number, q = 0) => ({ t, o: price, h: price, l: price, c: price, q, v: 0, n: 1 })

test('a chart with a single candle shows it at the right, large enough to be seen', () => {
  const { candles, times, height, right, grid } = chartLayout([candle(1, 100)], 720, formatPriceSats)
  expect([right, height, times.length, candles.length]).toEqual([638, 336, 1, 1])
  // Of two neighbours, only the newer one shows its time: the labels would overlap.
  expect(chartLayout([candle(1, 100), candle(2, 100)], 720, formatPriceSats).times.map(({ t }) => t)).toEqual([2])
  // A place is 632 / 40 = 15.8 wide, so the middle of the last one is at 638 - 7.9 = 630.1.
  const [only] = candles
  // The only candle is in the last of 40 places, and can be seen although its price did not move.
  expect(only?.x).toBeCloseTo(638 - 632 / 40 / 2)
  expect([only?.isUp, only?.body.height, only?.volume.height]).toEqual([true, 1.5, 1])
  // The outer grid lines lie 11.6 below and above the price of 100, so a flat chart still spans a
  // range.
  expect([grid[0]?.price, grid.at(-1)?.price]).toEqual([expect.closeTo(88.4), expect.closeTo(111.6)])
})

test('a chart shows the newest candles, and fewer of them where there is less room', () => {
  const all = Array.from({ length: 150 }, (_, t) => candle(t, 100 + t, t))
  for (const [width, count, height] of [
    [560, 120, 336],
    [559, 60, 248],
  ] as const) {
    const { candles, times, ...layout } = chartLayout(all, width, formatPriceSats)
    // Of 150 candles, the 120 newest begin at 30 and the 60 newest at 90.
    expect([candles.length, candles[0]?.candle.t, layout.height]).toEqual([count, 150 - count, height])
    expect([times[0]?.t, times.at(-1)?.t]).toEqual([150 - count, 149])
    // The result is a position among the candles shown, not in `all`.
    expect(nearestCandle(candles, (candles[7]?.x ?? 0) + 0.1)).toBe(7)
  }
  expect([widthOf(120), widthOf(412.4)]).toEqual([280, 412])
})

test('draws the small price line of a coin', () => {
  expect(sparkPoints([1])).toBeNull()
  // Equal prices run along the middle; below, the lowest price is at 21 and the highest at 3, as y
  // grows downwards.
  expect(sparkPoints([5, 5])).toBe('0.0,12.0 80.0,12.0')
  expect(sparkPoints([1, 3, 2])).toBe('0.0,21.0 40.0,3.0 80.0,12.0')
})

/**
 * For 2 steps the prices weigh 1 + 10 = 11. 4,000,000 / 11 rounds down to 363,636, which is 4
 * short in total, so the first price goes up by 1 and the total becomes 4,000,007.
 */
const ladders = [
  ['1000000000', 20, '40000000', 50_091, 4_000_029],
  ['1000000000', 2, '400000000', 363_637, 4_000_007],
  ['1000000000', 100, '8000000', 10_192, 4_000_091],
] as const
test.each(ladders)('a supply of %s is sold in %i steps, at rising prices', (supply, steps, lot, first, total) => {
  // 100 dollars at this rate are 2,000,000 satoshis, so the minimum of 4,000,000 applies.
  const ladder = ladderForGoal(ladderAmount(supply), steps, ladderGoal(20_000))
  expect(ladder).toMatchObject({ firstSats: first, lastSats: first * 10, total })
  expect(ladder?.plan[0]?.amt).toBe(lot)
})

test('a launch with too few coins, or with too few or too many steps, is refused', () => {
  // A supply of 100 leaves 80 for the ladder, less than one for each of 100 steps.
  const cases = [
    ['100', 100],
    ['1000', 1],
    ['1000', 101],
    ['0', 20],
  ] as const
  for (const [supply, steps] of cases) expect(ladderForGoal(ladderAmount(supply), steps, 4_000_000)).toBeNull()
  expect(ladderGoal(50_000)).toBe(5_000_000)
})

test('the price of a launch covers what the index and the miners get', () => {
  // The last two sums are for 20 steps of 770 bytes each and for a picture of 10,000 bytes, at 100 satoshis a kilobyte.
  expect(launchCost(20, 10_000)).toEqual({ sats: 47_000 + 1_500 + 1_540 + 1_000, indexing: 47_000 })
})

/**
 * A rate of 0 means that it is unknown, hence BSV. The other rows fall on different sides of the
 * limits at 1,000, 1 and 0.01 dollars.
 */
const money = [
  [46_500, 0, '0.000465 BSV'],
  [0, 100, '$0'],
  [123_456_700, 100_000, '$1,235'],
  [150, 100, '$1.50'],
  [1234, 100_000, '$0.012'],
  [123, 100_000, '$0.0012'],
] as const
test.each(money)('%i satoshis at %i for a dollar are %s', (sats, rate, text) =>
  expect(launchMoneyText(sats, rate)).toBe(text),
)

test('a launch can hold back its most expensive unsold step for a pool, but only once', () => {
  const step = (v: number, price: number, kind = 'open') => ({
    v,
    amt: '10',
    price,
    kind,
    relisted: false,
    outpoint: '',
  })
  const launch = { ok: true, txid: '', desk: true, held: false, graduated: false } as const
  // Two open steps share the highest price of 9, yet one step is held.
  const steps = [step(0, 5, 'sold'), step(1, 9), step(2, 9), step(3, 7)]
  expect(planToHold({ ...launch, steps })).toEqual({ count: 1, amt: 10n })
  // With every step sold, there is nothing left to hold.
  expect(planToHold({ ...launch, steps: [...steps.slice(0, 1), step(1, 9, 'sold')] })).toBeNull()
  expect(planToHold({ ...launch, steps, held: true })).toBeNull()
})
