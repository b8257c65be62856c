/*
 * Tests what a payer gets who asks again for a payment whose outcome is unknown, first from
 * `UnsurePayments` alone and then through `send` with a fake coin. In both, `pressAt` sets
 * `Date.now` to some minutes after the start and asks for the same payment. Each press builds on
 * what the earlier ones left behind, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { codeOf, Failure } from '#common/errors.ts'
import { send } from './send.ts'
import type { Plan, Sender } from './sender.ts'
import { findOrHandOver, UnsurePayments } from './unsure.ts'

const nobodyKnows = () => Promise.reject(new Failure('outcome-unknown', 'Look at an explorer.'))

test.each([
  ['to say whether the network has it', nobodyKnows],
  ['to take it once more', async () => null],
])(
  'for five hours, the payer of an unsure payment is told to look before paying again, if there is nobody %s',
  async (_, find) => {
    const start = Date.now()
    const clock = vi.spyOn(Date, 'now')
    const handOver = vi.fn(nobodyKnows)
    const unsure = new UnsurePayments<object>()
    // Like `send`, notes the payment as unsure before it fails.
    const first = () => {
      unsure.note(['5 to Ann'], (before) => findOrHandOver({ find, handOver }, before))
      return nobodyKnows()
    }
    let pay: () => Promise<object> = first
    const pressAt = (minutes: number) => {
      clock.mockReturnValue(start + minutes * 60_000)
      return unsure.pay(['5 to Ann'], pay).catch(() => 'look first')
    }
    expect(await pressAt(0)).toBe('look first')
    // From here on, a new payment would succeed, so "look first" proves that `pay` was not run.
    pay = async () => ({ id: 'second' })
    // A clock that is set back makes no payment old.
    expect([await pressAt(-60), await pressAt(-60)]).toEqual(Array(2).fill('look first'))
    // Minute 300 is exactly five hours and still counts as unsure; 301 is past it.
    expect([await pressAt(1), await pressAt(14), await pressAt(300)]).toEqual(Array(3).fill('look first'))
    const tries = handOver.mock.calls.length
    expect(await pressAt(301)).toEqual({ id: 'second' })
    // The payer has decided to pay again, so the first payment must not be handed over any more.
    expect(handOver).toHaveBeenCalledTimes(tries)
    pay = async () => ({ id: 'third' })
    expect(await pressAt(302)).toEqual({ id: 'third' })
  },
)

test('a payment whose answer was lost, and which is refused when it is handed over again, can soon be made again', async () => {
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  let signed = 0
  const coin: Sender<{ address: string }, Plan, number> = {
    network: 'Coins',
    plan: async ({ address }) => ({ to: address, amount: 5n, fee: 1n }),
    sign: async () => ++signed,
    // Each payment takes the same coin, so `reserve` refuses a new one for `HEARD_MS` after the
    // last.
    takes: () => ['the only coin'],
    post: vi
      .fn(async (payment: number) => {
        if (payment > 1) return 'paid'
        throw new Failure('refused', 'The fee is too low.')
      })
      .mockRejectedValueOnce(new Failure('outcome-unknown', 'The request timed out.')),
    find: async () => null,
  }
  const pressAt = (minutes: number) => {
    clock.mockReturnValue(start + minutes * 60_000)
    return send(coin, { address: 'Ann' }, { to: 'Ann', amount: 5n }).then(({ id }) => id, codeOf)
  }
  // At minute 1, payment 1 is handed over again and refused. A new one is then tried, but the coin
  // was taken only 60 seconds ago, hence "busy". At minute 3, the 120 seconds are over.
  expect([await pressAt(0), await pressAt(1), await pressAt(3)]).toEqual(['outcome-unknown', 'busy', 'paid'])
})
