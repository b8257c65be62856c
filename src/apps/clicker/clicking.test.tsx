/*
 * Runs the real click queue against a made-up wallet and network, on a clock that moves only when
 * a test advances it. Tests put clicks in, let time pass, and then compare the state and the calls
 * that the wallet received. The wallet mock and `clicking` are shared, and are set up afresh
 * before each test. Advancing by 0 ms is enough for batches that succeed, since the queue pauses
 * only after a failure.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { type Feel, startClicking, totalOf, wordOf } from './clicking.ts'

const silent: Feel = {
  press: () => {},
  burst: () => {},
  auto: () => {},
  level: () => {},
  badges: () => {},
  milestone: () => {},
  failure: () => {},
}

/**
 * `more` comes last so that a test can add an `error` or replace a field.
 */
const run = (txids: string[], more = {}) => ({
  txids,
  raws: txids,
  failed: 0,
  fee: txids.length,
  tipped: 0,
  left: 0,
  ...more,
})
/**
 * Ids are made from the serial numbers, so batches don't share any: a count of 3 from 5 gives 5, 6
 * and 7.
 */
const all = (_: string, count: number, start = 0) =>
  Promise.resolve(run(Array.from({ length: count }, (_, i) => `${start + i}`)))
const clicks = vi.fn(all)
let clicking: ReturnType<typeof startClicking>

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
  answerRequests(async () => Response.json({ clicks: 0, words: [], latest: [] }))
  clicks.mockReset().mockImplementation(all)
  Object.assign(window, { quenrix: { wallet: { clicks } } })
  // Start last: this reads the storage, asks the network and sets a timer at once, so all of those
  // must be replaced before.
  clicking = startClicking(silent)
})

afterEach(() => {
  // End while the fake clock is still in place, since the timers to be stopped belong to it.
  clicking.end()
  vi.useRealTimers()
})

const sent = () => clicks.mock.calls.map(([word, count, start]) => [word, count, start])

test('clicks are not counted twice while they are being sent', async () => {
  // Watches the total at every change, not just at the end, to catch a brief jump while a batch
  // moves from `flying` to `onChain`.
  let most = 0
  clicking.subscribe(() => {
    most = Math.max(most, totalOf(clicking.state()))
  })
  clicking.add(700, 'many')
  await vi.advanceTimersByTimeAsync(0)
  expect([most, clicking.state().onChain]).toEqual([700, 700])
})

// The queue joins clicks only if the spelling is exactly equal, so gm and GM stay apart although
// both wait together.
test('clicks are sent in batches of up to 500, numbered in order, and each word gets a batch of its own', async () => {
  clicking.add(1234, 'many')
  clicking.setWord('GM')
  clicking.add(1)
  await vi.advanceTimersByTimeAsync(0)
  expect(sent()).toEqual([
    ['gm', 500, 1],
    ['gm', 500, 501],
    ['gm', 234, 1001],
    ['GM', 1, 1235],
  ])
  expect(clicking.state()).toMatchObject({ onChain: 1235, life: 1235, queue: [], isSending: false })
  expect(localStorage.getItem('quenrix.clicker.next')).toBe('1236')
})

test('clicks that did not go out are tried again, and none is counted twice', async () => {
  clicks.mockImplementationOnce(async (_, count) =>
    run(
      Array.from({ length: count - 20 }, (_, i) => `a${i}`),
      { error: 'slow' },
    ),
  )
  clicking.add(100, 'many')
  await vi.advanceTimersByTimeAsync(0)
  expect(clicking.state()).toMatchObject({
    onChain: 80,
    queue: [{ word: 'gm', n: 20 }],
    error: 'The network was slow to take 20 clicks; trying again…',
  })
  // All 100 clicks count for the visit, but `steps` holds only the 20 that wait: the 80 were
  // already reported, and the made-up board has no entry for the word.
  expect([totalOf(clicking.state()), wordOf(clicking.state()).steps]).toEqual([100, 20])
  // The first pause is 600 ms times one failure.
  await vi.advanceTimersByTimeAsync(600)
  expect(clicking.state()).toMatchObject({ onChain: 100, lost: 0, error: '' })
})

// Five retries are allowed, so the sixth failure ends it. The pauses before that add up to 600 +
// 1200 + 1800 + 2400 + 3000 = 9000 ms, well within the minute.
test.each([
  ['at once if there is not enough money', new Failure('short-of-coins', 'Too little.'), 1, /^Not enough BSV/],
  ['after six tries if something else fails', new Error('no way'), 6, /^no way$/],
])('clicking gives up %s, and says so', async (_, error, tries, words) => {
  clicks.mockRejectedValue(error)
  clicking.add(30, 'many')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(clicks).toHaveBeenCalledTimes(tries)
  expect(clicking.state()).toMatchObject({ lost: 30, queue: [], error: expect.stringMatching(words) })
})

// The first batch of 500 reaches the wallet inside `add`, before `end` runs. Without money, a
// second batch has to fail before the queue is dropped; Stop empties the queue at once.
test.each([
  ['the money runs out', 2, () => clicks.mockRejectedValue(new Failure('short-of-coins', 'Too little.'))],
  ['Stop is pressed', 1, () => clicking.stop()],
])('automatic clicks, and those that still wait, end when %s', async (_, batches, end) => {
  clicking.add(1200, 'many')
  clicking.setAuto(10)
  end()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(clicks).toHaveBeenCalledTimes(batches)
})

test('clicks that fail after Stop was pressed are not tried again', async () => {
  clicks.mockImplementationOnce(async () => {
    // Stop is pressed while the wallet is still busy, so the failed batch finds a changed count of
    // stops and is not put back.
    clicking.stop()
    return run([], { error: 'slow' })
  })
  clicking.add(100, 'many')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(clicks).toHaveBeenCalledTimes(1)
  expect(clicking.state()).toMatchObject({ queue: [], isSending: false })
})

test('holding the button for a second makes seven clicks, automatic clicks stop after 1,000, and closing drops those that wait', async () => {
  clicking.hold()
  // One click comes at once, and after the wait of 350 ms six more follow, from 450 to 950 ms.
  await vi.advanceTimersByTimeAsync(1000)
  clicking.release()
  await vi.advanceTimersByTimeAsync(1000)
  expect(clicking.state()).toMatchObject({ onChain: 7, row: 7 })
  clicking.setAuto(10)
  // A thousand clicks at ten a second take 100 seconds, and the next tick finds none left and
  // turns the rate to 0.
  await vi.advanceTimersByTimeAsync(102_000)
  expect(clicking.state()).toMatchObject({ onChain: 1007, auto: 0 })
  // This call never settles, so 500 clicks are with the wallet and 100 still wait when the screen
  // closes.
  clicks.mockImplementationOnce(() => new Promise(() => {}))
  clicking.add(600, 'many')
  clicking.end()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(clicks.mock.calls.at(-1)?.[1]).toBe(500)
})
