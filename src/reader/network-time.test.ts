/*
 * Runs checkClock against a fake device clock, with stubbed answers for the price and for the
 * miners' policy. Each test moves that clock or the two answered times, then expects unixNow to
 * give NOW. A correction outlives the check that made it, so the cleanup has to cancel it.
 */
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
  // Hearing the device's own time cancels a correction, which would otherwise leak into the next
  // test.
  heardNetworkTime(Date.now())
  vi.useRealTimers()
})

test.each([HOUR, -HOUR, 24 * HOUR])(
  "signatures have the right time while the device's clock is %i seconds ahead, and after it was corrected",
  async (ahead) => {
    vi.setSystemTime((NOW + ahead) * 1000)
    await checkClock()
    expect(unixNow()).toBe(NOW)
    vi.setSystemTime(NOW * 1000)
    await checkClock()
    expect(unixNow()).toBe(NOW)
  },
)

test('neither an old price nor a cached answer of the miners changes the time', async () => {
  priceAt = NOW - HOUR
  await checkClock()
  expect(unixNow()).toBe(NOW)
  // This is 3600 seconds before the price, far beyond the 60 seconds of slack, so the answer is
  // ignored.
  minersSay = NOW - 2 * HOUR
  await checkClock()
  expect(unixNow()).toBe(NOW)
})

test.each([
  ['while the price is old', -HOUR, -HOUR / 2],
  ['while the price is old and the miners are ahead', -HOUR, 24 * HOUR],
])('a clock that is right is left alone %s', async (_, price, miners) => {
  priceAt = NOW + price
  minersSay = NOW + miners
  await checkClock()
  expect(unixNow()).toBe(NOW)
})

test("once the device's clock was corrected, the time is right even without an answer of the miners", async () => {
  vi.setSystemTime((NOW + HOUR) * 1000)
  await checkClock()
  vi.setSystemTime(NOW * 1000)
  // toISOString throws on an invalid date, so asking the miners would fail. The device's own clock
  // has to settle the check first.
  minersSay = Number.NaN
  await checkClock()
  expect(unixNow()).toBe(NOW)
})
