/*
 * Checks the texts of the mining page and the choice of the payout address. The texts are compared
 * word for word, so a change of wording has to be made here too. The address is tested against a
 * fake wallet that records its calls.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import { type Pool, payoutAddress } from './pool.ts'
import { bsv, poolText, rigName, shareText, speed } from './texts.ts'

// The speeds keep three digits: 12,345 gives "12.3 kH/s". EH/s is the largest unit, so 5e24 isn't
// raised further but written as 5000000.
test.each([
  [speed(999), '999 H/s'],
  [speed(1000), '1.00 kH/s'],
  [speed(12_345), '12.3 kH/s'],
  [speed(1_234_567), '1.23 MH/s'],
  [speed(5e24), '5000000 EH/s'],
  [speed(undefined), '0 H/s'],
  [bsv(123_456_789), '1.23456789 BSV'],
  [bsv(100_000_000), '1 BSV'],
  [rigName('my rig #1!'), 'myrig1'],
  [shareText(undefined), 'never'],
])('writes "%s"', (text, expected) => expect(text).toBe(expected))

test('says how long ago a miner found its last share', () => {
  // The clock stands still, so the ages come out exact. The timers count milliseconds and
  // shareText takes seconds, hence the shorter number below.
  vi.useFakeTimers({ now: 1_772_000_000_000 })
  const ago = (seconds: number) => shareText(1_772_000_000 - seconds)
  // The cases lie at the edges: 59 seconds is still "just now" and 60 is a minute. 90,000 seconds
  // are 25 hours, which is told as one whole day.
  expect([59, 60, 3600, 90_000].map(ago)).toEqual(['just now', '1 min ago', '1 h ago', '1 d ago'])
  vi.useRealTimers()
})

test('says in one line how the pool is doing', () => {
  // Only the fields that poolText needs for these cases are filled in, which is why the cast is
  // there.
  const pool = { listening: true, reachable: true, upstream: { ok: true } } as Pool
  const cases: [Pool | null, boolean, string][] = [
    [null, false, 'Asking the network…'],
    [null, true, 'The network did not answer.'],
    [pool, true, 'Open: point a machine at it.'],
    [{ ...pool, reachable: false }, false, 'The pool is running, but its door is not open to miners yet.'],
    [{ ...pool, listening: false }, false, 'The pool is not running right now.'],
    [{ ...pool, upstream: { ok: false, error: 'late' } }, false, 'Kryptex is not answering the pool right now (late).'],
  ]
  // A known pool outweighs a failed request: the third case has failed set and still says "Open".
  for (const [given, failed, text] of cases) expect(poolText(given, failed).text).toBe(text)
})

test('mining pays to the same address each time, until the device has another wallet', async () => {
  const state = sampleState()
  const own = state.sources[0]?.keys[1]?.address ?? ''
  const facade = fakeFacade({ wallet: { state, receiveAddress: { address: own, path: '', sourceId: '' } } })
  expect([await payoutAddress(), await payoutAddress()]).toEqual([own, own])
  // Two calls for the address led to a single request to the wallet, so the second answer was a
  // remembered one.
  expect(facade.argsOf('wallet.receiveAddress')).toHaveLength(1)
  // Leaves out the source that holds the remembered address. That address no longer belongs to the
  // device, so a new one must be asked for.
  const sources = state.sources.slice(1)
  const next = { address: 'another', path: '', sourceId: '' }
  facade.set({ wallet: { state: sampleState({ sources }), receiveAddress: next } })
  expect(await payoutAddress()).toBe('another')
})
