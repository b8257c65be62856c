/*
 * Tests that a payment which may have gone out is remembered, so that making it again is first
 * refused with the advice to look for it. The memory is a list in localStorage under
 * quenrix.chains.begun.v1; some tests write an entry there as if an earlier run had left it,
 * others let a payment leave one. A restart is played by vi.resetModules and a new import of
 * cut-short.ts: the module's own variables start afresh, while localStorage stays. One test goes
 * through send with a made-up coin, the others call payUnlessCutShort directly.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { Failure, type FailureCode } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { fillDevice } from '../../../test/full-device.ts'
import { payUnlessCutShort } from './cut-short.ts'
import { send } from './send.ts'
import type { Plan, Sender } from './sender.ts'

// The second value is added to the present time in milliseconds. 23 hours is still within the day
// for which an entry lasts; 3_540_000 puts the entry 59 minutes into the future, and 1 puts it a
// single millisecond ahead.
test.each([
  ['a minute ago', -60_000],
  ['23 hours ago', -82_800_000],
  ['while the clock was an hour ahead', 3_540_000],
  ['in another tab, just now', 1],
])(
  'a payment that was cut short %s is refused once when it is made again, but no other payment is',
  async (_, since) => {
    const wish = { network: 'Solana', to: 'there', amount: '5' }
    const begun = [{ ...wish, at: Date.now() + since }]
    localStorage.setItem('quenrix.chains.begun.v1', JSON.stringify(begun))
    let paid = 0
    // Counts the payments that really ran, so each result shows how many there were up to then.
    const pay = (amount: string) => payUnlessCutShort({ ...wish, amount }, 'an explorer', async () => ++paid)
    expect(await pay('6')).toBe(1)
    // The same wish with an order counts as another payment. This one returns the count without
    // raising it, hence 1 again.
    expect(await payUnlessCutShort({ ...wish, order: 'another' }, 'an explorer', async () => paid)).toBe(1)
    await expect(pay('5')).rejects.toMatchObject({
      code: 'outcome-unknown',
      message: expect.stringContaining('look at an explorer'),
    })
    // The refusal was used up by the press before, so both go through. The results 2 and 3 also
    // show that the refused press did not pay, or they would start at 3.
    expect(await Promise.all([pay('5'), pay('5')])).toEqual([2, 3])
  },
)

test('a payment that was cut short does not count as one of another coin on the same network', async () => {
  const wish = { network: 'Solana', coin: 'SOL', to: 'there', amount: '5' }
  // The entry names its coin. Network, payee and amount are equal in both payments below, so only
  // the coin can tell them apart.
  localStorage.setItem('quenrix.chains.begun.v1', JSON.stringify([{ ...wish, at: Date.now() }]))
  const pay = (coin: string) => payUnlessCutShort({ ...wish, coin }, 'an explorer', async () => 'paid')
  expect(await pay('USDC')).toBe('paid')
  await expect(pay('SOL')).rejects.toThrow('look at an explorer')
})

test('a payment that was cut short is forgotten a day later if nobody makes it again', async () => {
  // Exactly 24 hours old. Paying a different amount is enough to clear it out.
  const at = Date.now() - 86_400_000
  localStorage.setItem('quenrix.chains.begun.v1', JSON.stringify([{ network: 'MNEE', to: 'there', amount: '5', at }]))
  await payUnlessCutShort({ network: 'MNEE', to: 'there', amount: '6' }, 'your balance', async () => 'paid')
  // The list is empty only when the entry for 6, which went through, is gone as well. That may
  // happen after the payment has resolved, so the test waits for it.
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.chains.begun.v1')).toBe('[]'))
})

// The flag says whether the entry must outlive the failure. After "refused" the payment may be
// made again at once; after "outcome-unknown" it may have gone out.
test.each<[FailureCode, boolean]>([
  ['outcome-unknown', true],
  ['refused', false],
])('after a restart, the payer is told to look for a payment that ended as "%s": %s', async (code, isLeft) => {
  localStorage.clear()
  const pay = () => Promise.reject(new Failure(code, 'It ended.'))
  const wish = { network: 'Solana', to: 'there', amount: '7' }
  await expect(payUnlessCutShort(wish, 'an explorer', pay)).rejects.toThrow('It ended.')
  vi.resetModules()
  const next = await import('./cut-short.ts')
  const paying = next.payUnlessCutShort(wish, 'an explorer', async () => 'paid')
  expect(await paying.catch(() => 'look first')).toBe(isLeft ? 'look first' : 'paid')
})

test('a user who locked the wallet before hearing that a payment went is told to look for it after a restart', async () => {
  localStorage.clear()
  const wish = { network: 'Solana', to: 'there', amount: '9' }
  // The wallet is locked while the payment is still running, so it succeeds only after the lock.
  await payUnlessCutShort(wish, 'an explorer', async () => announce('quenrix:locking'))
  vi.resetModules()
  const next = await import('./cut-short.ts')
  const press = () => next.payUnlessCutShort(wish, 'an explorer', async () => 'paid')
  await expect(press()).rejects.toThrow('look at an explorer')
  // The refusal comes once after the restart, too: the second press pays.
  expect(await press()).toBe('paid')
})

test.each([
  ['a payment', false],
  ['another try at a payment without an answer', true],
])(
  '%s that still waited for its turn when its payer locked the wallet is known after a restart',
  async (_, isAgain) => {
    localStorage.clear()
    // Let every timer end at once.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
    const coin: Sender<{ address: string }, Plan, bigint> = {
      network: 'Coins',
      plan: async ({ address }, { amount }) => ({ to: address, amount: BigInt(amount), fee: 1n }),
      sign: async (_, { amount }) => amount,
      // A signed payment is just its amount here, and it takes no slips or other coins that two
      // payments could share.
      takes: () => [],
      post: vi.fn(async (payment: bigint) => `payment of ${payment}`),
      find: async () => null,
    }
    const pay = (amount: bigint) => send(coin, { address: 'Ann' }, { to: 'Ann', amount })
    // Leaves a first payment of 6 without an answer, so that the 6 below is another try at it.
    if (isAgain) {
      vi.mocked(coin.post).mockRejectedValueOnce(new Failure('outcome-unknown', 'No answer.'))
      await expect(pay(6n)).rejects.toThrow()
    }
    const both = Promise.all([pay(5n), pay(6n)])
    // Both payments have been started but not awaited, so the lock comes before either has ended.
    announce('quenrix:locking')
    await both
    await vi.advanceTimersByTimeAsync(5_000)
    vi.useRealTimers()
    // If nothing was stored, JSON.parse throws on the empty text and the test fails.
    const begun: { amount: string }[] = JSON.parse(localStorage.getItem('quenrix.chains.begun.v1') ?? '')
    // Comparing sets ignores the order of the entries and any repeats.
    expect(new Set(begun.map(({ amount }) => amount))).toEqual(new Set(['5', '6']))
  },
)

test.each([
  ['right after a payment went', false, 0],
  ['in the background, a minute after a payment went', true, 60_000],
])('a user whose app ended %s, before they could see that, is told to look for it', async (_, hidden, ms) => {
  localStorage.clear()
  // Gives the module a document that can take listeners and says whether the app is in the
  // background.
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden }))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const wish = { network: 'Solana', to: 'there', amount: '10' }
  await payUnlessCutShort(wish, 'an explorer', async () => 'paid')
  // Only the timers are faked: this runs those due within the given time, while Date.now keeps to
  // the real clock. Even a minute in the background must not count as the user having seen the
  // result.
  await vi.advanceTimersByTimeAsync(ms)
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.resetModules()
  const next = await import('./cut-short.ts')
  const press = () => next.payUnlessCutShort(wish, 'an explorer', async () => 'paid')
  await expect(press()).rejects.toThrow('look at an explorer')
  expect(await press()).toBe('paid')
})

// An order is stricter than a plain payment: pressing again right away is refused again, not let
// through. Only when enough time has passed does one last refusal come before the payment.
test('a payment for an order that was cut short is not made again until the partner would have seen the first one', async () => {
  const wish = { network: 'Solana', to: 'partner', amount: '5', order: 'swap' }
  const at = Date.now()
  localStorage.setItem('quenrix.chains.begun.v1', JSON.stringify([{ ...wish, at }]))
  const press = () => payUnlessCutShort(wish, 'an explorer', async () => 'paid').catch(() => 'look first')
  const clock = vi.spyOn(Date, 'now')
  const pressAt = (minutes: number) => {
    // Sets the clock relative to the entry's time, so -60 is a clock that was put back by an hour.
    clock.mockReturnValue(at + minutes * 60_000)
    return press()
  }
  // A clock that is set back makes no payment old.
  for (const minutes of [0, 0, -60, -60]) expect(await pressAt(minutes)).toBe('look first')
  // Six minutes are enough: the first press is still refused, the second pays. The two run one
  // after the other, because each is awaited within the list.
  expect([await pressAt(6), await pressAt(6)]).toEqual(['look first', 'paid'])
})

test('after a restart, a payment that was cut short on a full device must be looked for, too', async () => {
  const wish = { network: 'Solana', to: 'there', amount: '8' }
  await payUnlessCutShort(wish, 'an explorer', async () => 'paid')
  const makeRoom = fillDevice()
  // This payment never settles, like one whose app ends in the middle. It begins while the device
  // is full, and there is room again before the restart, by which time the entry must have reached
  // localStorage.
  void payUnlessCutShort(wish, 'an explorer', () => new Promise(() => {}))
  makeRoom()
  vi.resetModules()
  const next = await import('./cut-short.ts')
  await expect(next.payUnlessCutShort(wish, 'an explorer', async () => 'paid')).rejects.toThrow('look at an explorer')
})
