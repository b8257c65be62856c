// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hosts } from '#common/hosts.ts'

/**
 * Unix seconds, like the `at` of a price; the fake clock takes milliseconds.
 */
const NOW = 1_800_000_000
const price = (change: object) => ({ usd: 50, change24h: 1.5, line: [49, 50], at: NOW, source: 'a market', ...change })

/**
 * What each service replies in a test. Null makes the request fail with status 503.
 */
let answers: { reader: unknown; explorer: unknown }
let asked: string[]
let stopAnswering: () => void

beforeEach(async () => {
  vi.useFakeTimers({ now: NOW * 1000 })
  // The module reads the stored price as it loads, so each test loads it again.
  vi.resetModules()
  // Imported only after the reset, so that the fake request goes into the same fresh modules that
  // the price module will load.
  const { useRequest } = await import('#common/request.ts')
  localStorage.clear()
  answers = { reader: price({}), explorer: null }
  asked = []
  stopAnswering = useRequest(async (url) => {
    asked.push(url)
    const answer = url.startsWith(hosts.explorer) ? answers.explorer : answers.reader
    return answer ? Response.json(answer) : new Response('down', { status: 503 })
  })
})
afterEach(() => {
  stopAnswering()
  vi.useRealTimers()
})

/**
 * Loads the price module at the first call in a test, so stored prices must be written before it.
 * `before` is what the first render shows, from storage alone; moving the clock by 0 ms then lets
 * the pending answers arrive.
 */
async function showPrice() {
  const { useBsvPrice } = await import('./bsv-price.ts')
  const shown = renderHook(() => useBsvPrice())
  const before = shown.result.current
  await act(async () => vi.advanceTimersByTimeAsync(0))
  return { ...shown, before }
}

test.each([
  [23, 'a market'],
  [25, undefined],
])('a stored price is only shown if it is less than a day old: %i hours', async (hours, source) => {
  localStorage.setItem('quenrix.price', JSON.stringify(price({ at: NOW - hours * 3600 })))
  const { before } = await showPrice()
  expect(before?.source).toBe(source)
  // `source && true` is true for the 23-hour-old price, which is shown but marked as old, and
  // undefined where nothing is shown at all.
  expect(before?.stale).toBe(source && true)
})

test("if the reader has no price, the explorer's is shown", async () => {
  // A price of 0 is not valid, so the reader's answer is passed over and the explorer is asked
  // next.
  answers = { reader: price({ usd: 0 }), explorer: { rate: '48.5' } }
  const { result } = await showPrice()
  expect(result.current).toMatchObject({ usd: 48.5, source: 'WhatsOnChain', stale: false })
})

// The last known price is 50. At 2.5, the explorer's 49 is far away too, so 49 wins. At 25, the
// explorer's 26 is close, so 25 stays; without a second opinion the new price stays as well.
test.each([
  ['a twentieth of the last one', { usd: 2.5 }, { rate: '49' }, 49],
  ['half of the last one, and the explorer agrees', { usd: 25 }, { rate: '26' }, 25],
  ['half of the last one, while the explorer is silent', { usd: 25 }, null, 25],
])('a sudden new price is shown unless the explorer contradicts it: %s', async (_, told, explorer, usd) => {
  localStorage.setItem('quenrix.price', JSON.stringify(price({})))
  answers = { reader: price(told), explorer }
  const { result } = await showPrice()
  expect(result.current?.usd).toBe(usd)
})

test('screens share one request for the price, which counts as old after 15 minutes, and stop asking once closed', async () => {
  const first = await showPrice()
  const second = await showPrice()
  // One screen remains subscribed, so polling must go on after this.
  first.unmount()
  expect(asked).toHaveLength(1)
  answers = { reader: null, explorer: null }
  // After 14 minutes the price is 840 seconds old, under the limit of 900. The next minute reaches
  // 900 exactly, which already counts as old, and the failed request keeps the 50 dollars on show.
  await act(async () => vi.advanceTimersByTimeAsync(14 * 60_000))
  expect(second.result.current?.stale).toBe(false)
  await act(async () => vi.advanceTimersByTimeAsync(60_000))
  expect(second.result.current).toMatchObject({ usd: 50, stale: true })

  second.unmount()
  asked = []
  // Ten minutes cover several polling periods, so a timer left running would show up in `asked`.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(asked).toEqual([])
})
