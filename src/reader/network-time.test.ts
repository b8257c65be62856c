import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { heardNetworkTime, unixNow } from '#common/clock.ts'
import { useRequest } from '#common/request.ts'
import { checkClock } from './network-time.ts'

const NOW = 1_800_000_000
const HOUR = 3600

let priceAt: number
let minersSay: number
let putBack: () => void

beforeEach(() => {
  vi.useFakeTimers({ now: NOW * 1000 })
  priceAt = NOW - 20
  minersSay = NOW
  putBack = useRequest(async (url) =>
    Response.json(
      url.endsWith('/api/price')
        ? { usd: 50, at: priceAt }
        : { timestamp: new Date(minersSay * 1000).toISOString(), policy: {} },
    ),
  )
})
afterEach(() => {
  putBack()
  heardNetworkTime(Date.now())
  vi.useRealTimers()
})

test.each([HOUR, -HOUR, 24 * HOUR])(
  'a clock that is %i seconds ahead signs at the right time, and after it was set right, too',
  async (ahead) => {
    vi.setSystemTime((NOW + ahead) * 1000)
    await checkClock()
    expect(unixNow()).toBe(NOW)
    vi.setSystemTime(NOW * 1000)
    await checkClock()
    expect(unixNow()).toBe(NOW)
  },
)

test('an old price, or a kept answer of the miners, moves no clock', async () => {
  priceAt = NOW - HOUR
  await checkClock()
  expect(unixNow()).toBe(NOW)
  minersSay = NOW - 2 * HOUR
  await checkClock()
  expect(unixNow()).toBe(NOW)
})

test.each([
  ['while the price is old', -HOUR, -HOUR / 2],
  ['while the price is old and the miners are ahead', -HOUR, 24 * HOUR],
])('nobody alone moves a right clock: %s', async (_, price, miners) => {
  priceAt = NOW + price
  minersSay = NOW + miners
  await checkClock()
  expect(unixNow()).toBe(NOW)
})

test('a clock that was set right needs no word of the miners', async () => {
  vi.setSystemTime((NOW + HOUR) * 1000)
  await checkClock()
  vi.setSystemTime(NOW * 1000)
  minersSay = Number.NaN
  await checkClock()
  expect(unixNow()).toBe(NOW)
})
