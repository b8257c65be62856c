/*
 * Checks how missing BSV is read from an error, and how a wrapped wallet call reacts to it. The
 * wallet group here is scripted: each call takes the next message and fails with it, until none
 * are left. `wrapWithCover` replaces the members in place, so the tests wrap the group before they
 * call it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { wrapWithCover } from './cover.ts'
import { shortfallOf } from './shortfall.ts'

// `withCover` pauses 2.5 seconds after each failed retry; with fake timers the tests needn't wait
// for that.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Lacks 6000 - 1200 = 4800 satoshis. The comma in the first figure must go before it can be read
 * as a number.
 */
const SHORT = 'Not enough spendable balance. You have 1,200 satoshis available but need 6000 including the fee.'
const EMPTY = 'No spendable coins. Every output is either dust or holds an ordinal.'

test.each([
  [SHORT, { need: 4800, empty: false }],
  ['You have 0 satoshis available but need 900 including the fee.', { need: 900, empty: true }],
  ['You have 900 satoshis available but need 900.', { need: null, empty: false }],
  ['it needs about 5,000 sats and the coin that would pay has 4,000', { need: 1000, empty: false }],
  [EMPTY, { need: null, empty: true }],
  ['Not enough BSV in the wallet to pay the seller.', { need: null, empty: false }],
  ['Not enough of that token: you have 3.', null],
  ['Not enough test BSV. You have 0 satoshis available but need 900.', null],
  ['Not enough MNEE: 1 here, 2 needed.', null],
  ['The wallet is locked.', null],
])('the missing BSV, if any, is read from the error: %s', (message, shortfall) => {
  expect(shortfallOf(new Error(message))).toEqual(shortfall)
  expect(shortfallOf({ message })).toEqual(shortfall)
  expect(shortfallOf(message)).toEqual(shortfall)
})

test("a payment that may have gone out is not made again, whatever the miners' services say", () => {
  // The words alone would match "not enough BSV" and count as a shortfall; only the code
  // `outcome-unknown` rules that out.
  const words = 'ARC rejected the transaction (HTTP 500): not enough BSV'
  expect(shortfallOf(new Failure('outcome-unknown', words))).toBeNull()
})

/** A wallet group whose members fail with these messages, one after the other, and then succeed. */
function walletThatFails(...messages: string[]) {
  const calls: unknown[][] = []
  const call = async (...args: unknown[]) => {
    // Noted before the failure, so `calls` counts failed calls as well.
    calls.push(args)
    const message = messages.shift()
    if (message) throw new Error(message)
    return 'paid'
  }
  return { calls, group: { send: call, payScripts: call, inscribe: call, buyToken: call, poolSwap: call, state: call } }
}

// `EMPTY` names no figure, so the amount comes from the request: 100 + 20 + 0 = 120 for
// `payScripts`, as fractions are cut off and negative amounts count as 0. A sale or an inscription
// gives null.
test.each([
  ['send', { satoshis: 3000, extraOutputs: [{ satoshis: 500 }] }, 3500, 'this payment'],
  ['payScripts', [{ satoshis: 100 }, { satoshis: 20.9 }, { satoshis: -5 }], 120, 'this payment'],
  ['buyToken', { listing: { price: 700 } }, 700, 'this buy'],
  ['poolSwap', { side: 'buy', maxSats: 800 }, 800, 'this swap'],
  ['poolSwap', { side: 'sell', maxSats: 800 }, null, 'this swap'],
  ['inscribe', { satoshis: 3000 }, null, 'this inscription'],
] as const)('an empty wallet asks for what %s %o costs', async (name, request, need, what) => {
  const { group } = walletThatFails(EMPTY)
  const ask = vi.fn(async () => true)
  wrapWithCover(group, ask)
  expect(await group[name](request)).toBe('paid')
  expect(ask).toHaveBeenCalledWith({ need, what })
})

test('a covered call is made three more times while the BSV is on its way, then fails with the last error', async () => {
  const { group, calls } = walletThatFails(SHORT, SHORT, SHORT, EMPTY)
  wrapWithCover(group, async () => true)
  // Expects the rejection before the clock moves; otherwise the promise would reject with nobody
  // listening.
  const paid = expect(group.send({ satoshis: 1 })).rejects.toThrow(EMPTY)
  // Three retries with 2500 ms after each, the last one included, make 7500 ms.
  await vi.advanceTimersByTimeAsync(7500)
  await paid
  expect(calls).toHaveLength(4)
})

test('any other failure of a covered call ends it at once', async () => {
  const { group, calls } = walletThatFails(SHORT, 'You declined it.')
  wrapWithCover(group, async () => true)
  await expect(group.send({})).rejects.toThrow('You declined it.')
  expect(calls).toHaveLength(2)
})

test('a call fails at once if the user declines to cover it, if they cannot be asked, or if it wants no cover', async () => {
  for (const ask of [async () => false, () => Promise.reject(new Error('no window'))]) {
    const { group, calls } = walletThatFails(SHORT)
    wrapWithCover(group, ask)
    await expect(group.send({})).rejects.toThrow(SHORT)
    expect(calls).toHaveLength(1)
  }
  const { group, calls } = walletThatFails(SHORT, EMPTY)
  const ask = vi.fn(async () => true)
  wrapWithCover(group, ask)
  await expect(group.send({ satoshis: 5, noCover: true })).rejects.toThrow(SHORT)
  await expect(group.send({ sweep: true })).rejects.toThrow(EMPTY)
  // `noCover` is taken out before the call goes on, while `sweep` stays.
  expect(calls).toEqual([[{ satoshis: 5 }], [{ sweep: true }]])
  expect(ask).not.toHaveBeenCalled()
})
