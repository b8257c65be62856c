// The clock is faked, so no wait here takes real time.
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { WhatsOnChain } from './client.ts'
import type { Lane } from './scheduler.ts'

const START = 1_700_000_000_000

/** When each request reached the explorer, in ms from the start, and what it asked. */
let seen: { at: number; path: string }[] = []
/**
 * Looked up at each request, so a test can replace it while requests are still waiting.
 */
let answer: (path: string, signal: AbortSignal) => Promise<Response>
let putBack: () => void

beforeEach(() => {
  vi.useFakeTimers({ now: START })
  seen = []
  answer = async () => new Response('{}')
  putBack = useRequest((url, init) => {
    // Keeps what follows the network's name, so `/v1/bsv/main/x0` is noted as `/x0`. A request
    // that is refused and sent again is noted each time.
    const path = url.replace(/^.*\/main/, '')
    seen.push({ at: Date.now() - START, path })
    return answer(path, init?.signal as AbortSignal)
  })
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

const times = () => seen.map(({ at }) => at)
const refuse = (retryAfter?: string) => async () =>
  new Response('', { status: 429, headers: retryAfter ? { 'retry-after': retryAfter } : {} })

/** Never answers, and fails when the request's time limit ends it, like a real request. */
const silent = (_: string, signal: AbortSignal) =>
  new Promise<Response>((_, fail) => signal.addEventListener('abort', () => fail(signal.reason)))

const ask = (woc: WhatsOnChain, count: number, lane: Lane, name = '/x') =>
  Promise.allSettled(Array.from({ length: count }, (_, i) => woc.get(`${name}${i}`, lane)))

test('two requests start at once, then one each 400 ms', async () => {
  const all = ask(new WhatsOnChain(), 5, 'later')
  await vi.runAllTimersAsync()
  await all
  // At 2.5 requests a second the gap is 1000 / 2.5 = 400 ms. It holds from the third request on,
  // which itself comes only 200 ms after the first two.
  expect(times()).toEqual([0, 0, 200, 600, 1000])
})

test('an API key allows more requests a second, and is sent unchanged', async () => {
  const woc = new WhatsOnChain({ apiKey: 'mine' })
  const headers: unknown[] = []
  const stop = useRequest(async (_, init) => {
    headers.push(init?.headers)
    // This body is valid JSON for `get` and also a quoted text for `getText`, which takes the
    // quotes off.
    return new Response('"ab"')
  })
  await woc.get('/x')
  expect([await woc.getText('/x'), woc.paceNow()]).toEqual(['ab', 10])
  expect(headers).toEqual([{ Authorization: 'mine' }, { Authorization: 'mine' }])
  stop()
})

test('requests do not wait longer if the clock is set back an hour', async () => {
  const woc = new WhatsOnChain()
  await woc.get('/before')
  vi.setSystemTime(START - 3_600_000)
  const asked = ask(woc, 3, 'now')
  await vi.advanceTimersByTimeAsync(2_000)
  // One from before the change and three from after it. The times of those three would be
  // negative, so only the number is checked.
  expect(seen).toHaveLength(4)
  await asked
})

test('if the explorer asks for a pause of years, the wallet waits for a minute', async () => {
  answer = refuse('1000000000')
  const asked = new WhatsOnChain().get('/x').catch(() => {})
  await vi.advanceTimersByTimeAsync(61_000)
  // The header asks for 1,000,000,000 seconds, about 31 years, but the second try comes after 60
  // s.
  expect(times()).toEqual([0, 60_000])
  answer = async () => new Response('{}')
  await vi.runAllTimersAsync()
  await asked
})

test('a request fails after six refusals in a row, with a longer wait after each', async () => {
  answer = refuse()
  const woc = new WhatsOnChain()
  // Waiting for the request alone would never end, since only running the timers moves the clock.
  const [outcome] = await Promise.all([ask(woc, 1, 'now'), vi.runAllTimersAsync()])
  expect(outcome).toMatchObject([{ reason: { message: 'WhatsOnChain rate limit exceeded after 5 retries.' } }])
  // The first entry is 0 - 0, so `waits[1]` is the wait after the first refusal.
  const waits = times().map((at, i) => at - (times()[i - 1] ?? 0))
  expect(waits).toHaveLength(6)
  for (const [i, least] of [500, 1000, 2000, 4000, 8000].entries()) {
    // Refusals slow the requests down to one every two seconds at worst. So a request may come that late, even after a
    // shorter pause.
    expect(waits[i + 1]).toBeGreaterThanOrEqual(least)
    // After the first refusal the limit is max(500 + 300, 2000) + 20 = 2020 ms, after the fifth
    // max(8000 + 300, 2000) + 20 = 8320 ms.
    expect(waits[i + 1]).toBeLessThanOrEqual(Math.max(least + 300, 2000) + 20)
  }
  // Halving from 2.5 gives 1.25, 0.625 and then 0.3125, but the rate stops at 0.5.
  expect(woc.paceNow()).toBe(0.5)
})

test('a refusal stops all requests for as long as it says, and several at once halve the rate only once', async () => {
  const woc = new WhatsOnChain()
  answer = refuse('3')
  const all = ask(woc, 2, 'later')
  await vi.advanceTimersByTimeAsync(0)
  // Both refusals have arrived by now. Halving for each of them would give 0.625.
  expect(woc.paceNow()).toBe(1.25)
  answer = async () => new Response('{}')
  const urgent = woc.get('/urgent', 'now')
  await vi.advanceTimersByTimeAsync(2_999)
  expect(seen).toHaveLength(2)
  await vi.runAllTimersAsync()
  await Promise.all([all, urgent])
  expect(seen[2]).toEqual({ at: 3000, path: '/urgent' })
  expect(seen).toHaveLength(5)
})

test('when no more refusals come, the rate of requests goes up again in steps', async () => {
  const woc = new WhatsOnChain()
  answer = refuse('1')
  const first = woc.get('/x')
  await vi.advanceTimersByTimeAsync(0)
  answer = async () => new Response('{}')
  await vi.advanceTimersByTimeAsync(2_000)
  await first
  const rates: number[] = []
  for (let i = 0; i < 5; i++) {
    await vi.advanceTimersByTimeAsync(10_000)
    await woc.get('/x')
    rates.push(woc.paceNow() / 2.5)
  }
  // The refusal left half the full rate. Each step multiplies it by 1.25, from 0.5 to 0.625,
  // 0.78125 and 0.9765625; the next would be about 1.22 and is cut to 1.
  expect(rates).toEqual([0.625, 0.78125, 0.9765625, 1, 1])
})

test('requests to a silent host take up five places at most, and the sixth is kept for urgent ones', async () => {
  answer = (path, signal) => (path.startsWith('/slow') ? silent(path, signal) : Promise.resolve(new Response('{}')))
  // The rate is high, so that the number of places is what holds requests back here.
  const woc = new WhatsOnChain({ rps: 100 })
  const slow = ask(woc, 6, 'later', '/slow')
  await vi.advanceTimersByTimeAsync(5_000)
  expect(seen).toHaveLength(5)

  await woc.get('/urgent', 'now')
  expect(seen.at(-1)).toEqual({ at: 5000, path: '/urgent' })

  // The silent requests give up thirty seconds after they started (not after they were asked for), and make room.
  await vi.advanceTimersByTimeAsync(24_999)
  expect(seen).toHaveLength(6)
  await vi.advanceTimersByTimeAsync(1)
  expect(seen.at(-1)).toEqual({ at: 30_000, path: '/slow5' })
  // The sixth request started at 30,000 ms, so its own time limit ends at 60,000 ms.
  await vi.advanceTimersByTimeAsync(30_000)
  const outcomes = await slow
  expect(outcomes.map((one) => one.status === 'rejected' && one.reason.name)).toEqual(Array(6).fill('TimeoutError'))
  await woc.get('/after')
})

test('a slow host is waited for, and urgent requests overtake those that wait', async () => {
  answer = async () => {
    // Shorter than the time limit of 30 s, so no request is given up.
    await new Promise((done) => setTimeout(done, 20_000))
    return new Response('{"ok":1}')
  }
  const woc = new WhatsOnChain()
  const lanes: Lane[] = ['later', 'soon', 'now', 'now', 'now']
  const answers = Promise.all(lanes.map((lane, i) => woc.get(`/${lane}${i}`, lane)))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await answers).toEqual(Array(5).fill({ ok: 1 }))
  expect(seen.map(({ path }) => path)).toEqual(['/now2', '/now3', '/now4', '/soon1', '/later0'])
  // The five requests start at 0, 0, 200, 600 and 1000 ms, and the "soon" one is the fourth.
  // Reading its wait sets it back to 0.
  expect([woc.takeSoonWait(), woc.takeSoonWait()]).toEqual([600, 0])
})
