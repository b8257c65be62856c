// The market of coins as its app reads it, after a day of trades.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { readPot } from '#apps/coins/launch/launch.ts'
import { readCoinHolders, readLaunch, readMarket, readMarkets } from '#apps/coins/reading/markets.ts'
import { bringTraders } from '../../../life/traders.ts'
import { type Network, openNetwork } from '../../../open.ts'

/**
 * Runs the app's own reading functions against a network that traders have already used. One
 * network is opened for both tests, so what one test changes, the next one sees. The second test
 * turns the arbiters' flag off and leaves it off, so it has to stay last.
 */
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  await bringTraders(network)
})
afterAll(() => network.close())

test('the market shows coins of every stage, with their trades', async () => {
  const coins = await readMarkets()
  expect(coins).toMatchObject([
    { symbol: 'PINE', status: 'graduated', pool: true },
    { symbol: 'LANT', status: 'launching', version: 2, curve: { sold: 12, steps: 20 } },
    { symbol: 'BREAD', status: 'graduated', version: 1, pool: false },
  ])
  const [pine, lant, bread] = await Promise.all(coins.map(({ token }) => readMarket(token, '4h')))
  expect(pine).toMatchObject({ route: 'pool', frame: '4h', stats: { buys24h: 16, sells24h: 8 }, pool: { open: true } })
  // The candles must account for the 16 buys and 8 sells above, 16 + 8 = 24, so a trade lost
  // between two candles shows here.
  expect(pine?.candles.reduce((sum, { n }) => sum + n, 0)).toBe(24)
  expect(lant).toMatchObject({
    route: 'ladder',
    coin: { pot: { goesTo: 'pool' } },
    ladder: { next: { amt: '4000000' } },
  })
  // Of the 20 steps 12 are sold, which leaves 20 - 12 = 8 to ask for.
  expect(lant?.book.asks).toHaveLength(8)
  expect(bread).toMatchObject({ route: 'listing', ladder: { graduated: true, sold: 5 }, pool: null })
  const token = lant?.coin.token ?? ''
  expect(await readLaunch(token)).toMatchObject({ desk: true, held: true, steps: { length: 20 } })
  expect(await readCoinHolders(token)).toMatchObject([{ rank: 1, amount: '48000000', share: 0.48 }, { rank: 2 }])
})

test('no coin can be launched while the pot has no proper arbiters', async () => {
  expect((await readPot()).arbiters).toHaveLength(3)
  network.reader.arbitersReady = false
  await expect(readPot()).rejects.toThrow('The pot is not ready')
})
