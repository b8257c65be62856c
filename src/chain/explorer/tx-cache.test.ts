/*
 * Checks which transactions the cache drops when it is too full, and when reading one moves it to
 * the end. Fake timers let minutes pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TxCache } from './tx-cache.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000
const hex = 'ab'.repeat(20)
const txidsIn = (cache: TxCache) => cache.dump().map(([txid]) => txid)

test('a full cache drops its oldest transactions, except for fresh ones and the wallet’s own', () => {
  const cache = new TxCache(200)
  cache.keep('own', hex, true)
  cache.keep('fetched', hex)
  vi.advanceTimersByTime(115 * MINUTE)
  cache.keep('fresh', hex)
  // Stored again without the flag, 'own' stays the wallet's own but moves behind 'fresh'.
  cache.keep('own', hex)
  expect(cache.size()).toEqual({ count: 3, chars: 120 })
  vi.advanceTimersByTime(5 * MINUTE)
  // Only 'c' exceeds the limit, with 6 × 40 = 240 characters. Dropping 'fetched' leaves 200, still
  // above the target of 160, but nothing else is old enough to go.
  for (const txid of ['a', 'b', 'c']) cache.keep(txid, hex)
  expect(txidsIn(cache)).toEqual(['fresh', 'own', 'a', 'b', 'c'])
  // Another 8 minutes later, 'fresh' is too old and gets dropped. The others are newer or the wallet's own, so they
  // stay, however full the cache is.
  vi.advanceTimersByTime(8 * MINUTE)
  cache.keep('d', hex)
  expect(txidsIn(cache)).toEqual(['own', 'a', 'b', 'c', 'd'])
})

test('a cached transaction counts as new again when it is read', () => {
  const cache = new TxCache()
  cache.keep('a', hex)
  cache.keep('b', hex)
  vi.advanceTimersByTime(30_000)
  expect(cache.read('a')).toBe(hex)
  expect(txidsIn(cache)).toEqual(['a', 'b'])
  // The first read came too early to renew the time, so 'a' is now 61 seconds old and moves.
  vi.advanceTimersByTime(31_000)
  cache.read('a')
  expect(txidsIn(cache)).toEqual(['b', 'a'])
})
