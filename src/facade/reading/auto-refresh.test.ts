/*
 * Runs the timed looks and the background reads on fake timers, with a wallet whose `peek` and
 * `refresh` are replaced. The recorded refreshes and the counted 'quenrix:wallet-changed' events
 * show what happened. `session.engine` decides whether a wallet is open, so setting it to null
 * plays the lock. The hooks reset the session and the count, which the tests share.
 */
import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { phraseWallet } from '#engine/holdings.testing.ts'
import type { RefreshOptions } from '#engine/reading/pass.ts'
import { pageClosed, pageOpened } from '../page-front.ts'
import { background } from '../saving.ts'
import { session } from '../session.ts'
import { startAutoRefresh } from './auto-refresh.ts'
import { readInBackground } from './background-read.ts'
import { readingTracker } from './reading.ts'

let changes = 0
let stop = () => {}
beforeEach(() => {
  vi.useFakeTimers()
  changes = 0
  stop = listen('quenrix:wallet-changed', () => void changes++)
})
afterEach(() => {
  stop()
  session.engine = null
  vi.useRealTimers()
})

test('the wallet looks every 20 seconds, reads what is new, and rests behind a web page and while hidden', async () => {
  const { wallet } = await phraseWallet()
  const reads: RefreshOptions[] = []
  wallet.peek = vi.fn(async () => true)
  wallet.refresh = async (_tell, _ids, options = {}) => void reads.push(options)
  session.engine = wallet
  startAutoRefresh()
  // The second start adds no timer and no listeners, because `started` is already set.
  startAutoRefresh()
  // 41 seconds hold the looks at 20 and 40 seconds. Each finds news, so each leads to one read and
  // one change.
  await vi.advanceTimersByTimeAsync(41_000)
  expect(wallet.peek).toHaveBeenCalledTimes(2)
  expect(reads).toHaveLength(2)
  expect(changes).toBe(2)

  pageOpened()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reads).toHaveLength(2)
  pageClosed()
  // The next regular look is still far off, so this read can only come from the one set 1.5
  // seconds after the page closed.
  await vi.advanceTimersByTimeAsync(1_500)
  expect(reads).toHaveLength(3)

  // While the app is hidden, it does not look. It looks as soon as it is visible again.
  Object.assign(window, { document: { hidden: true } })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reads).toHaveLength(3)
  Object.assign(window, { document: undefined })
  window.dispatchEvent(new Event('visibilitychange'))
  // A few milliseconds let the promises of the look run, but are too short for the next regular
  // look.
  await vi.advanceTimersByTimeAsync(10)
  expect(reads).toHaveLength(4)

  // It also looks as soon as the connection is back.
  window.dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(10)
  expect(reads).toHaveLength(5)

  // After the lock, nobody hears what an earlier read has to tell.
  session.engine = null
  const before = changes
  // These callbacks belong to the first read and its wallet, which is no longer the open one, so
  // they must stay silent.
  reads[0]?.onUpdate?.()
  reads[0]?.onSettled?.()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([reads.length, changes]).toEqual([5, before])
})

test('a new wallet is read in the background, and a failure is shown and reported, but not after a lock', async () => {
  const { wallet, id } = await phraseWallet()
  session.engine = wallet
  window.reportToLog = vi.fn()
  wallet.refresh = async () => {
    throw new Error('The explorer did not answer.')
  }
  readInBackground(wallet, [id], 'Savings')
  // A 'new' reading shows at once, before the refresh has failed.
  expect(readingTracker.current()).toMatchObject({ label: 'Savings', message: 'Starting' })
  await vi.advanceTimersByTimeAsync(10)
  expect(readingTracker.current()).toMatchObject({ failed: 'The explorer did not answer.' })
  expect(window.reportToLog).toHaveBeenCalledWith('reading a new wallet', 'The explorer did not answer.')
  expect([changes, background.lastError]).toEqual([1, null])

  readInBackground(wallet, [id], 'Savings')
  // The lock comes before the failure is handled, so `end` skips the report, the saving and the
  // change. Both counts stay at one.
  session.engine = null
  await vi.advanceTimersByTimeAsync(10)
  expect(changes).toBe(1)
  expect(window.reportToLog).toHaveBeenCalledTimes(1)
})
