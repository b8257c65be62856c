/*
 * Runs the indexer's client on a fake clock, with a replaced request function and random bytes
 * that are all zero, so that the time of each request can be predicted exactly. A test first sets
 * `answer`, then starts a call, then lets the clock run and compares what came back and when it
 * was asked. The queue of slots and the API key outlive a single test, so a test has to finish its
 * jobs and remove its key.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRandom } from '#common/random.ts'
import { type Request, useRequest } from '#common/request.ts'
import { indexerGet, indexerGetPatiently, indexerPost, setIndexerApiKey } from './requests.ts'
import { type IndexerLane, inSlot } from './slots.ts'
import { tokenTxosAt } from './unspent.ts'

/**
 * Looked up at the moment of each request, so a test can set it after `beforeEach` has installed
 * the function that calls it.
 */
let answer: Request
const putBack: (() => void)[] = []
beforeEach(() => {
  vi.useFakeTimers()
  putBack.push(
    useRequest((url, init) => answer(url, init)),
    useRandom((bytes) => bytes.fill(0)),
  )
})
afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so nothing is put back a second time after
  // the next test.
  for (const put of putBack.splice(0)) put()
  vi.useRealTimers()
})

/** Gives each request the next of these answers. Returns the times of the requests, in ms since this call. */
function answering(...answers: (() => Response | Promise<Response>)[]) {
  // The caller gets this list while it is still empty, and it fills up as requests are made. Once
  // the answers run out, an empty record is returned.
  const asked: number[] = []
  const start = Date.now()
  answer = async () => {
    asked.push(Date.now() - start)
    return (answers[asked.length - 1] ?? (() => new Response('{}')))()
  }
  return asked
}

async function outcome(asking: Promise<unknown>) {
  // The error is caught before the clock runs; otherwise the call could fail with nobody listening
  // yet.
  const settled = asking.catch((error: Error) => error.message)
  await vi.runAllTimersAsync()
  return settled
}

const busy = () => new Response('', { status: 429 })
const lost = () => Promise.reject(new TypeError('fetch failed'))

test('some places are kept for urgent requests, and the most urgent goes first', async () => {
  const started: string[] = []
  const ends: (() => void)[] = []
  // Each job holds its place until the test calls its entry in `ends`.
  const start = (lane: IndexerLane, name: string) =>
    void inSlot(lane, () => {
      started.push(name)
      return new Promise<void>((end) => ends.push(end))
    })
  for (let i = 0; i < 6; i++) start('rest', `${i}`)
  for (const [lane, name] of [
    ['rest', 'r'],
    ['now', 'n1'],
    ['now', 'n2'],
    ['first', 'f1'],
    ['first', 'f2'],
  ] as const)
    start(lane, name)
  await vi.advanceTimersByTimeAsync(0)
  // Six jobs of `rest` are running. One `now` job and one `first` job still get in, while `n2` has
  // to wait even though it asked before `f1`.
  expect(started.slice(6)).toEqual(['n1', 'f1'])
  const after: string[][] = []
  while (ends.length > 0) {
    const seen = started.length
    ends.shift()?.()
    await vi.advanceTimersByTimeAsync(0)
    after.push(started.slice(seen))
  }
  // Each round ends the oldest job. The first free place goes to `f2`. One more free place is not
  // enough for `n2`, which starts when a second is free, and `r` needs still more.
  expect(after.slice(0, 4)).toEqual([['f2'], [], ['n2'], []])
  expect(started.at(-1)).toBe('r')
})

test('a busy indexer is asked again five times, after longer and longer pauses', async () => {
  const patient = answering(busy, busy, busy, busy, busy, () => new Response('[1]'))
  expect(await outcome(indexerGet('/x'))).toEqual([1])
  // The pauses double: 700, 1400, 2800, 5600 and 11,200 ms.
  expect(patient).toEqual([0, 700, 2100, 4900, 10_500, 21_700])
  answering(busy, busy, busy, busy, busy, busy)
  expect(await outcome(indexerGet('/x'))).toBe('1Sat indexer returned 429')
})

test('a silent indexer gets twelve seconds, then thirty', async () => {
  const asked: number[] = []
  answer = (_, init) => {
    asked.push(Date.now())
    // Never answers, and fails only when the client gives up and aborts. The second try starts at
    // 12,000 ms and lasts 30,000, which makes 42,000 in all.
    return new Promise((_, fail) => init?.signal?.addEventListener('abort', () => fail(init.signal?.reason)))
  }
  const start = Date.now()
  expect(await outcome(indexerGet('/x'))).toBe('1Sat indexer did not answer in time')
  expect(asked.map((at) => at - start)).toEqual([0, 12_000])
  expect(Date.now() - start).toBeGreaterThanOrEqual(42_000)
})

test.each([
  ['at once', indexerGet, 'fetch failed', [0]],
  ['after three more tries when it is patient', indexerGetPatiently, 'fetch failed', [0, 3000, 13_000, 43_000]],
] as const)('a lost connection fails %s', async (_, get, message, times) => {
  // Four failures cover the first try and the three patient ones, which follow after pauses of 3,
  // 10 and 30 seconds.
  const asked = answering(lost, lost, lost, lost)
  expect(await outcome(get('/x'))).toBe(message)
  expect(asked).toEqual(times)
})

test('a refusal is not asked about again, even by patient callers, and an empty answer is an empty list', async () => {
  // There is one answer only. A second request would get the empty record and succeed, so the
  // error shows that none was made.
  answering(() => new Response('', { status: 500 }))
  expect(await outcome(indexerGetPatiently('/x'))).toBe('1Sat indexer returned 500')
  answering(() => new Response(''))
  expect(await outcome(indexerGet('/x'))).toEqual([])
})

test('the user’s API key is sent along until it is removed', async () => {
  const seen: unknown[] = []
  answer = async (_, init) => {
    seen.push(init?.headers)
    return new Response('[]')
  }
  setIndexerApiKey('k')
  await indexerGet('/x')
  // Removes the key for the tests that follow, too.
  setIndexerApiKey('')
  await indexerPost('/x', [])
  expect(seen).toEqual([
    { Accept: 'application/json', Authorization: 'Bearer k' },
    { Accept: 'application/json', 'Content-Type': 'application/json' },
  ])
})

test('a list that repeats its first page without end is read once', async () => {
  // A full page suggests that more rows follow, so a second request is made. It brings the same
  // rows again, and reading stops there although three more answers are ready.
  const page = Array.from({ length: 1_000 }, (_, vout) => ({ txid: 'ab'.repeat(32), vout }))
  const asked = answering(...Array.from({ length: 5 }, () => () => Response.json(page)))
  const read = tokenTxosAt('1', { maxPerAddress: 0 })
  await vi.runAllTimersAsync()
  expect((await read).txos).toHaveLength(1_000)
  expect(asked).toHaveLength(2)
})
